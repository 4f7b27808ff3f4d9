/*
 * Turns a pair of values into a function of progress. The kind of the pair is settled once in
 * `between`, which tries numbers, strings, rectangles, arrays of equal length and other objects in
 * that order, and calls itself for nested values. What fits none of these switches from start to
 * end at progress 1. Progress is not clamped here, so curves that overshoot carry through to the
 * result.
 */
import { formatColor, parseColor } from './color'

export interface Rect {
  x: number
  y: number
  width: number
  height: number
}

type Interpolator<T> = (t: number) => T

export function lerp(a: number, b: number, t: number): number {
  return a + (b - a) * t
}

export function isRect(value: unknown): value is Rect {
  if (!isComposite(value)) return false
  return ['x', 'y', 'width', 'height'].every(side => typeof value[side] === 'number')
}

export function lerpRect(a: Rect, b: Rect, t: number): Rect {
  return {
    x: lerp(a.x, b.x, t),
    y: lerp(a.y, b.y, t),
    width: lerp(a.width, b.width, t),
    height: lerp(a.height, b.height, t),
  }
}

/** Rounds the edges, not the sizes, so that rectangles that touch still do. */
export function roundRect({ x, y, width, height }: Rect): Rect {
  const left = Math.round(x)
  const top = Math.round(y)
  // Edges at 0.5 and 1.5 become 1 and 2, and a neighbour that begins at 1.5 begins at 2 as well.
  return { x: left, y: top, width: Math.round(x + width) - left, height: Math.round(y + height) - top }
}

/**
 * The way from one value to another as a function of progress: numbers, colours, lengths, rectangles, lists
 * and records move, anything else changes at the end. Parsing is done here, once. Progress outside 0 to 1
 * goes beyond the ends.
 */
export function interpolate<T>(from: T, to: T): Interpolator<T> {
  return between(from, to) as Interpolator<T>
}

function between(a: unknown, b: unknown): Interpolator<unknown> {
  if (typeof a === 'number' && typeof b === 'number') return t => lerp(a, b, t)
  if (typeof a === 'string' && typeof b === 'string') {
    return betweenColors(a, b) ?? betweenLengths(a, b) ?? step(a, b)
  }
  // Must come before the general object case: here only the four sides come out, whatever else the
  // values hold.
  if (isRect(a) && isRect(b)) return t => lerpRect(a, b, t)
  if (Array.isArray(a) && Array.isArray(b) && a.length === b.length) {
    const items = b.map((end, index) => between(a[index], end))
    return t => items.map(item => item(t))
  }
  if (isComposite(a) && isComposite(b)) {
    // The end value's keys decide the result: a key that only the start has is dropped, and one
    // that only the end has holds its end value from the beginning.
    const entries = Object.entries(b).map(
      ([key, end]) => [key, key in a ? between(a[key], end) : () => end] as const,
    )
    return t => Object.fromEntries(entries.map(([key, value]) => [key, value(t)]))
  }
  return step(a, b)
}

function isComposite(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}

function step(a: unknown, b: unknown): Interpolator<unknown> {
  return t => (t < 1 ? a : b)
}

function betweenColors(a: string, b: string): Interpolator<string> | undefined {
  const from = parseColor(a)
  const to = parseColor(b)
  // Undefined makes `between` try the two texts as lengths next.
  if (!from || !to) return undefined
  return t =>
    formatColor([
      lerp(from[0], to[0], t),
      lerp(from[1], to[1], t),
      lerp(from[2], to[2], t),
      lerp(from[3], to[3], t),
    ])
}

function betweenLengths(a: string, b: string): Interpolator<string> | undefined {
  const from = parseLength(a)
  const to = parseLength(b)
  if (!from || !to) return undefined
  // Two units mix only if one of the numbers is 0: "10px" to "2em" is refused here and becomes a
  // step.
  if (from.unit !== to.unit && from.number !== 0 && to.number !== 0) return undefined
  // A bare "0" has an empty unit, so "10px" to "0" keeps px on the way.
  const unit = to.unit || from.unit
  return t => `${roundLength(lerp(from.number, to.number, t))}${unit}`
}

function parseLength(text: string): { number: number; unit: string } | undefined {
  const [, number, unit = ''] = /^(-?\d*\.?\d+)([a-z]*|%)$/i.exec(text.trim()) ?? []
  return number === undefined ? undefined : { number: Number(number), unit }
}

/** Rounds to three decimals, halves away from zero. */
function roundLength(value: number): number {
  // Math.round takes halves upwards, so the sign is set aside first: -0.0625 becomes 62.5, then
  // 63, then -0.063.
  return (Math.sign(value) * Math.round(Math.abs(value) * 1000)) / 1000
}
