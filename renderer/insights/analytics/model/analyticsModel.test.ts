/*
 * Checks the pure functions behind the analytics page without drawing it: how choices become query
 * input and words, how rows sort, how days fall into a trend and how counts are written. Choices
 * and time windows run through the sending and the describing function in the same case, so the
 * two can't drift apart unnoticed.
 */
import { expect, test } from 'vitest'
import type { AnalyticsUserRow } from '../../../../shared/insights/analytics'
import {
  buildPeriodPrompt,
  describeMultiScopeSelection,
  initialTimeWindow,
  scopedSelectionIds,
  type TimeWindow,
  windowInput,
} from './analyticsScope'
import { formatCount } from './formats'
import { sortAnalyticsRows } from './metricSections'
import { trendDays } from './trendDays'

const options = ['a', 'b', 'c'].map(value => ({ value, label: value.toUpperCase() }))

// An id that is no longer offered is left out of what is sent, which gives an empty list and not
// undefined, yet it still counts in the words.
test.each([
  { chosen: [], sent: undefined, told: 'all' },
  { chosen: ['c', 'a'], sent: ['c', 'a'], told: '2 selected' },
  { chosen: ['b'], sent: ['b'], told: 'B' },
  { chosen: ['a', 'b', 'c'], sent: undefined, told: 'all' },
  { chosen: ['gone'], sent: [], told: '1 selected' },
])('a choice of $chosen is sent as $sent', ({ chosen, sent, told }) => {
  expect(scopedSelectionIds(chosen, options)).toEqual(sent)
  expect(describeMultiScopeSelection(options, chosen, 'all')).toBe(told)
})

// Each case gives the change to the initial window, the query input and the wording. A sprint mode
// without a sprint, or a custom mode with one date, falls back to the 7d range in both.
test.each<[Partial<TimeWindow>, object, string]>([
  [{}, {}, 'last 7 days'],
  [{ mode: 'sprint', sprintId: 's' }, { sprintId: 's' }, 'the sprint "Sprint 1"'],
  [{ mode: 'sprint', sprintId: 'gone' }, { sprintId: 'gone' }, 'the sprint "gone"'],
  [{ mode: 'sprint' }, {}, 'last 7 days'],
  [{ mode: 'custom', customSince: '2027-03-01' }, {}, 'last 7 days'],
  [
    { mode: 'custom', customSince: '2027-03-01', customUntil: '2027-03-01' },
    { customSince: '2027-03-01', customUntil: '2027-03-01T23:59:59.999Z' },
    '2027-03-01 to 2027-03-01',
  ],
])('a window counts once it is whole: %o', (change, input, told) => {
  const window = { ...initialTimeWindow, ...change }
  expect(windowInput(window)).toEqual(input)
  const sprints = [{ id: 's', name: 'Sprint 1' }]
  const { prompt } = buildPeriodPrompt({ window, sprints, tab: 'dashboard', repos: 'R', spaces: 'S' })
  expect(prompt).toContain(`Analyze team activity for ${told} in the dashboard tab (repos: R; Jira: S).`)
})

test('rows sort both ways, and those that are equal turn round with the rest', () => {
  const rows = [
    ['Bo', 3],
    ['Ada', 1],
    ['Cy', 1],
  ].map(([displayName, value]) => ({ displayName, value }) as AnalyticsUserRow)
  const order = (...sort: ['rank' | 'user' | 'value', 'asc' | 'desc']) =>
    sortAnalyticsRows(rows, ...sort)
      .map(({ displayName }) => displayName)
      .join(' ')
  // For rank, descending is the order in which the rows came, and ascending turns it round.
  expect([order('rank', 'desc'), order('rank', 'asc')]).toEqual(['Bo Ada Cy', 'Cy Ada Bo'])
  // Ada and Cy both have 1. They swap places between the directions, so one is the exact reverse
  // of the other; a stable sort with a negated comparison would keep Ada before Cy in both.
  expect([order('value', 'asc'), order('value', 'desc')]).toEqual(['Ada Cy Bo', 'Bo Cy Ada'])
  expect([order('user', 'asc'), order('user', 'desc')]).toEqual(['Ada Bo Cy', 'Cy Bo Ada'])
})

test('a day keeps its place in the window, whichever others have data', () => {
  const point = { date: '2027-03-03', value: 4 }
  // The window lasts only 26 hours but touches three calendar days in UTC, so it counts 3, and the
  // point on the last of them has place 2.
  const days = trendDays([point], '2027-03-01T23:00:00.000Z', '2027-03-03T01:00:00.000Z')
  expect([days.count, days.placeOf(point)]).toEqual([3, 2])
  expect([days.at(0), days.at(2)]).toEqual([{ date: '2027-03-01', value: 0 }, point])
})

test('counts are never grouped', () => {
  expect([18402, -3, 2.25].map(formatCount)).toEqual(['18402', '-3', '2.3'])
})
