/*
 * Turns a theme from the catalogue into the picture's colours, working out the border and the
 * second surface by shifting the background's channels.
 */
import { themeCatalog } from '../../../shared/workspaces/themes'

export interface GraphicPalette {
  accent: string
  background: string
  foreground: string
  muted: string
  border: string
  surfaceAlt: string
}

export function paletteForTheme(themeId: string): GraphicPalette {
  // An unknown id falls back to the catalogue's first theme.
  const { mode, accent, background } = themeCatalog.find(({ id }) => id === themeId) ?? themeCatalog[0]
  const isLight = mode === 'light'
  return {
    accent,
    background,
    foreground: isLight ? '#151515' : '#F7F7F2',
    muted: isLight ? '#555B66' : '#A9A9A3',
    border: adjustHex(background, isLight ? -24 : 34),
    surfaceAlt: adjustHex(background, isLight ? 28 : 11),
  }
}

/** Adds the amount to each of red, green and blue. */
export function adjustHex(colour: string, amount: number): string {
  if (!/^#[\da-f]{6}$/i.test(colour)) return colour
  const channels = [1, 3, 5].map(start => Number.parseInt(colour.slice(start, start + 2), 16) + amount)
  // Clamping keeps each channel two digits long: #0A0A0A plus 34 gives #2c2c2c, and minus 24 gives
  // #000000.
  return `#${channels.map(value => Math.min(255, Math.max(0, value)).toString(16).padStart(2, '0')).join('')}`
}
