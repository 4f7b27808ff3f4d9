/*
 * Checks colour parsing together with formatting, interpolation between values of like and unlike
 * kinds, and the rounding of rectangles, mostly as tables of input and expected output.
 */
import { expect, test } from 'vitest'
import { formatColor, parseColor } from './color'
import { interpolate, roundRect } from './interpolate'

test.each([
  ['#abc', 'rgb(170, 187, 204)'],
  [' #ABCD ', 'rgba(170, 187, 204, 0.8667)'],
  ['#0a141e80', 'rgba(10, 20, 30, 0.502)'],
  ['#abcde', undefined],
  ['transparent', 'rgba(0, 0, 0, 0)'],
  ['RGB( 10 ,20, 30 , .5 )', 'rgba(10, 20, 30, 0.5)'],
  ['rgb(-1, 0, 0)', undefined],
  ['rgb(10%, 0, 0)', undefined],
  ['hsl(480, 100%, 50%)', 'rgb(0, 255, 0)'],
  ['hsla(200, 50%, 40%, 0.25)', 'rgba(51, 119, 153, 0.25)'],
  ['hsl(-120, 100%, 50%)', undefined],
  ['red', undefined],
])('%s reads as %s', (text, expected) => {
  // A text that cannot be read gives undefined, which `&&` hands on to be compared with the
  // table's undefined.
  const color = parseColor(text)
  expect(color && formatColor(color)).toBe(expected)
})

// Progress is not held within 0 to 1: from 10 to 20 at 1.5 gives 25.
test.each<[from: unknown, to: unknown, t: number, expected: unknown]>([
  [10, 20, 1.5, 25],
  ['#000', '#fff', 0.5, 'rgb(128, 128, 128)'],
  ['transparent', '#ff0000', 0.5, 'rgba(128, 0, 0, 0.5)'],
  ['transparent', '#ff0000', -0.1, 'rgba(0, 0, 0, 0)'],
  ['10px', '20px', 0.25, '12.5px'],
  ['0', '12px', 0.5, '6px'],
  ['10px', '0', 0.5, '5px'],
  ['0px', '-1%', 1 / 3, '-0.333%'],
  ['10px', '2em', 0.99, '10px'],
  ['10px', '2em', 1, '2em'],
  [
    { x: 0, y: 0, width: 0, height: 0, id: 1 },
    { x: 2, y: 4, width: 6, height: 8 },
    0.5,
    { x: 1, y: 2, width: 3, height: 4 },
  ],
  [[0, '0px'], [10, '4px'], 0.5, [5, '2px']],
  [{ x: 0, y: 5 }, { x: 10, z: 1 }, 0.5, { x: 5, z: 1 }],
  [0, '10px', 0.5, 0],
  [null, { x: 1 }, 0.5, null],
])('from %j to %j at %d is %j', (from, to, t, expected) => {
  expect(interpolate(from, to)(t)).toEqual(expected)
})

test('rounded rectangles that touched still touch', () => {
  // The left edge 0.4 rounds to 0 and the right edge 10.8 to 11, so the width is 11, although 10.4
  // alone would round to 10.
  expect(roundRect({ x: 0.4, y: 1.5, width: 10.4, height: 2 })).toEqual({ x: 0, y: 2, width: 11, height: 2 })
})
