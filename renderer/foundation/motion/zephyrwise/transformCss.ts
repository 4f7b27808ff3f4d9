/** An element's place and shape: pixels, a factor, and degrees. */
export interface Transform {
  x: number
  y: number
  scale: number
  rotate: number
}

export const TRANSFORM_DEFAULTS: Readonly<Transform> = { x: 0, y: 0, scale: 1, rotate: 0 }

export function transformCss({ x, y, scale, rotate }: Transform): string {
  const parts: string[] = []
  // Translation stands first in the list, so its pixels are neither scaled nor turned by the parts
  // after it.
  if (x !== 0 || y !== 0) parts.push(`translate3d(${round(x)}px, ${round(y)}px, 0)`)
  if (scale !== 1) parts.push(`scale(${round(scale)})`)
  if (rotate !== 0) parts.push(`rotate(${round(rotate)}deg)`)
  // With each value at its default the list is empty, and CSS needs a word for that.
  return parts.join(' ') || 'none'
}

function round(value: number): number {
  return Math.round(value * 1000) / 1000
}
