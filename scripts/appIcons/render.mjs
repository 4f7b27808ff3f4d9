/*
 * Draws the application icon in its eight colours, one PNG each:
 *
 *   node scripts/appIcons/render.mjs
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import sharp from 'sharp'

const SIZE = 512

/** The ground from top to bottom, the lit crystal, and what its faces are shaded with. */
const COLOURS = {
  charcoal: ['#4a4d52', '#1d1f22', '#f4f6f8', '#2a2d31'],
  blue: ['#4b8bff', '#1747c4', '#ffffff', '#123a9e'],
  gremlin: ['#1f2a1d', '#0a0d09', '#43f01f', '#0b3a05'],
  lavender: ['#b9a3fb', '#7450dc', '#ffffff', '#4e30a8'],
  orange: ['#ff9a4d', '#e0530b', '#ffffff', '#a63a04'],
  rose: ['#fb7fa9', '#cf2a66', '#ffffff', '#951545'],
  sage: ['#9db99b', '#5d8062', '#fbfdf9', '#3a573f'],
  sand: ['#f3e8d2', '#d9c49c', '#5a452a', '#d9c49c'],
}

const drawing = readFileSync(new URL('appIcon.svg', import.meta.url), 'utf8')
const folder = new URL('../../renderer/public/app-icons/', import.meta.url)
mkdirSync(folder, { recursive: true })

for (const [id, [top, bottom, crystal, shade]] of Object.entries(COLOURS)) {
  const style = `.top{stop-color:${top}}.bottom{stop-color:${bottom}}.crystal{fill:${crystal}}.shade{fill:${shade}}`
  const coloured = drawing.replace(/<style>.*<\/style>/s, `<style>${style}</style>`)
  const png = sharp(Buffer.from(coloured), { density: 72 }).resize(SIZE).png()
  await png.toFile(fileURLToPath(new URL(`${id}.png`, folder)))
}
