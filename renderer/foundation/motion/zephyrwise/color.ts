/** Red, green and blue from 0 to 255, alpha from 0 to 1. Channels stay unrounded until they are written. */
export type Color = readonly [red: number, green: number, blue: number, alpha: number]

/**
 * Lets 5 and 7 digits through as well; `parseHex` turns those down.
 */
const HEX = /^#([0-9a-f]{3,8})$/
const RGB = functionPattern('rgb', ['', '', ''])
const HSL = functionPattern('hsl', ['', '%', '%'])

/** `name(a, b, c)` or `namea(a, b, c, alpha)`; numbers without a sign, each of the three with its unit. */
function functionPattern(name: string, units: string[]): RegExp {
  // Takes "12", "0.5" and ".5", but not "1.".
  const number = String.raw`(\d*\.?\d+)`
  const channels = units.map(unit => String.raw`\s*${number}${unit}\s*`).join(',')
  // The "a" and the alpha are optional independently: "rgb(1, 2, 3, 0.5)" and "rgba(1, 2, 3)" both
  // match. Commas are required.
  return new RegExp(String.raw`^${name}a?\(${channels}(?:,\s*${number}\s*)?\)$`)
}

/**
 * Gives undefined for whatever it cannot read, including colour names other than "transparent".
 */
export function parseColor(value: unknown): Color | undefined {
  if (typeof value !== 'string') return undefined
  const text = value.trim().toLowerCase()
  if (text === 'transparent') return [0, 0, 0, 0]
  const digits = HEX.exec(text)?.[1]
  if (digits) return parseHex(digits)
  const rgb = RGB.exec(text)
  if (rgb) return readNumbers(rgb)
  const hsl = HSL.exec(text)
  return hsl ? fromHsl(readNumbers(hsl)) : undefined
}

function parseHex(digits: string): Color | undefined {
  // Short forms double each digit: "f80" becomes "ff8800".
  const pairs = digits.length < 5 ? digits.replace(/./g, '$&$&') : digits
  if (pairs.length % 2) return undefined
  const channel = (index: number) => Number.parseInt(pairs.slice(index * 2, index * 2 + 2), 16)
  return [channel(0), channel(1), channel(2), pairs.length === 8 ? channel(3) / 255 : 1]
}

/**
 * Nothing is clamped here: 300 stays 300 until the colour is formatted.
 */
function readNumbers([, a, b, c, alpha = '1']: RegExpExecArray): Color {
  return [Number(a), Number(b), Number(c), Number(alpha)]
}

/**
 * For hsl(120, 100%, 50%), q is 1 and p is 0; the hue of 1/3 gives green 255, and red and blue
 * come out as 0.
 */
function fromHsl([degrees, saturation, lightness, alpha]: Color): Color {
  const hue = (degrees % 360) / 360
  const s = saturation / 100
  const l = lightness / 100
  const q = l < 0.5 ? l * (1 + s) : l + s - l * s
  const p = 2 * l - q
  const channel = (position: number) => {
    // The hue is at least 0 and below 1, so after a shift by 1/3 one turn brings it back into
    // range.
    const h = position < 0 ? position + 1 : position > 1 ? position - 1 : position
    if (h < 1 / 6) return 255 * (p + (q - p) * 6 * h)
    if (h < 1 / 2) return 255 * q
    if (h < 2 / 3) return 255 * (p + (q - p) * (2 / 3 - h) * 6)
    return 255 * p
  }
  return [channel(hue + 1 / 3), channel(hue), channel(hue - 1 / 3), alpha]
}

export function formatColor([red, green, blue, alpha]: Color): string {
  const channels = [red, green, blue].map(channel => Math.round(clamp(channel, 255))).join(', ')
  // Four decimals also keep tiny alphas from being written with an exponent, as 1e-7 would be.
  return alpha >= 1 ? `rgb(${channels})` : `rgba(${channels}, ${clamp(Math.round(alpha * 1e4) / 1e4, 1)})`
}

function clamp(value: number, most: number): number {
  return Math.min(most, Math.max(0, value))
}
