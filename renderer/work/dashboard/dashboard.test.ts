/*
 * Checks the short texts and sums that the dashboard derives from sprints and tickets.
 */
import { expect, test } from 'vitest'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import { excerptOf } from '../../model/excerptOf'
import { formatDate } from '../../model/formatDate'
import { formatSprintSummary, sumStoryPoints } from '../../model/sprintSummary'
import { sampleTicket } from '../../model/testing/sampleTicket'

const startsAt = '2026-03-02T12:00:00.000Z'
const endsAt = '2026-03-13T12:00:00.000Z'
/**
 * Expected dates go through `formatDate` too, so the cases don't depend on how it writes a date.
 */
const [start, end] = [formatDate(startsAt), formatDate(endsAt)]

// Dates stand in brackets only after a goal. A goal of blanks counts as none, so an end date then
// stands alone.
test.each([
  { sprint: { goal: ' Ship ', startsAt, endsAt }, summary: `Ship (${start} - ${end})` },
  { sprint: { goal: 'Ship', startsAt }, summary: `Ship (${start})` },
  { sprint: { goal: 'Ship' }, summary: 'Ship' },
  { sprint: { goal: ' ', endsAt }, summary: end },
  { sprint: { goal: ' ' }, summary: 'Active sprint from Jira.' },
  { sprint: undefined, summary: 'Run Sync Jira to load active and future sprints.' },
])('a sprint in a line: $summary', ({ sprint, summary }) => {
  expect(formatSprintSummary(sprint && ({ state: 'active', ...sprint } as Sprint))).toBe(summary)
})

test('only numbers count as story points', () => {
  // The string `'5'` is skipped, not converted: 3 + 0.5 gives 3.5.
  const points = [3, undefined, '5', 0.5]
  expect(
    sumStoryPoints(points.map(storyPoints => sampleTicket({ key: 'A', customFields: { storyPoints } }))),
  ).toBe(3.5)
})

// Underscores in names and free-standing asterisks survive, while tables are dropped. The long
// case keeps 56 words: 56 × 5 characters less the last space is 279, and the ellipsis makes 280.
test.each([
  ['## Steps\n\n1. Open **Payouts**\n2. Press `Send`', 'Steps Open Payouts Press Send'],
  [
    '> See [the table](https://example.com/a_b)\n\n- keep __snake_case__ - and 2 * 3',
    'See the table keep __snake_case__ - and 2 * 3',
  ],
  ['- [x] Measure *before* the move\n- [ ] Take 2 * 3 * 4', 'Measure before the move Take 2 * 3 * 4'],
  ['```ts\nconst a = 1\n```', 'const a = 1'],
  ['# Keys\nUse the keyboard.\n\n| Key | Does |\n| --- | --- |', 'Keys Use the keyboard.'],
  ['word '.repeat(1000), `${'word '.repeat(56).trim()}…`],
  ['', ''],
])('an excerpt is plain text', (markdown, excerpt) => {
  expect(excerptOf(markdown)).toBe(excerpt)
})
