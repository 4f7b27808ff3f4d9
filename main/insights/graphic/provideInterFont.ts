import { createRequire } from 'node:module'
import { relative } from 'node:path'
import sharp from 'sharp'

/** The weights that the picture is drawn in. */
const WEIGHTS = ['400Regular', '500Medium', '600SemiBold', '700Bold', '800ExtraBold']

let provided: Promise<unknown> | undefined

/**
 * Texts are wrapped for the font Inter, and few systems have it. Once the image library has drawn one text with a
 * font's file, it knows the font for all later pictures.
 */
export function provideInterFont(): Promise<unknown> {
  provided ??= Promise.all(WEIGHTS.map(drawOnce))
  return provided
}

function drawOnce(weight: string): Promise<Buffer> {
  const path = createRequire(import.meta.url).resolve(
    `@expo-google-fonts/inter/${weight}/Inter_${weight}.ttf`,
  )
  // On Windows the library can't read a path with a drive's colon in it.
  const fontfile = process.platform === 'win32' ? relative(process.cwd(), path) : path
  return sharp({ text: { text: 'a', font: 'Inter', fontfile } })
    .png()
    .toBuffer()
}
