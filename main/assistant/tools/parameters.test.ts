/*
 * Feeds loosely written values to parameters and compares what they read. A value that can't be
 * used is expected to come out as undefined or empty, not as an error.
 */
import { expect, test } from 'vitest'
import { flag, limit, oneOf, type Parameter, requiredText, texts } from './parameters'

const categories = oneOf('todo', 'in_progress')

// The text '2025' yields no list when parsed, so it is split at commas and stays one item.
test.each<[written: unknown, parameter: Parameter, read: unknown]>([
  ['true', flag(), true],
  ['false', flag(), false],
  ['In Progress', categories, 'in_progress'],
  ['in-progress', categories, 'in_progress'],
  ['blocked', categories, undefined],
  ['12', limit(20, 5), 12],
  [1234567, requiredText(), '1234567'],
  [{}, requiredText(), ''],
  [['sea', 5], texts(), ['sea']],
  ['["sea", "on board"]', texts(), ['sea', 'on board']],
  ['sea, on board', texts(), ['sea', 'on board']],
  ['2025', texts(), ['2025']],
  ['', texts(), []],
  ['docs', texts(['tickets', 'docs'], ''), ['docs']],
])('what a model wrote as %j is understood', (written, parameter, read) => {
  expect(parameter.read(written)).toEqual(read)
})
