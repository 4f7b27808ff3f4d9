import { createRequire } from 'node:module'
import { relative } from 'node:path'
import sharp from 'sharp'

/** The weights that the picture is drawn in. */
const WEIGHTS = ['400Regular', '500Medium', '600SemiBold', '700Bold', '800ExtraBold']

let given: Promise<unknown> | undefined

/**
 * Texts are wrapped for Inter, and few systems have it. Whoever draws a text with a font's file leaves the font with
 * the library for all later ones.
 */
export function provideInterFont(): Promise<unknown> {
  given ??= Promise.all(WEIGHTS.map(drawOnce))
  return given
}

function drawOnce(weight: string): Promise<Buffer> {
  const path = createRequire(import.meta.url).resolve(
    `@expo-google-fonts/inter/${weight}/Inter_${weight}.ttf`,
  )
  // On Windows the library takes what stands behind a drive's colon for something else.
  const fontfile = process.platform === 'win32' ? relative(process.cwd(), path) : path
  return sharp({ text: { text: 'a', font: 'Inter', fontfile } })
    .png()
    .toBuffer()
}
