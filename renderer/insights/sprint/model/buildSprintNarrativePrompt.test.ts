/*
 * Pins down the text of the sprint narrative prompt: once for a running sprint with a comparison,
 * once for a closed one with nothing shipped and nothing to compare.
 */
import { expect, test } from 'vitest'
import type { SprintNarrative } from '../../../../shared/insights/insights'
import { buildSprintNarrativePrompt } from './buildSprintNarrativePrompt'

/**
 * QM-1 has five commits to show that only four are listed, and QM-2 has neither assignee nor code.
 * `metrics.carryOver` is 1 while the `carryOver` list is empty, so the totals line must come from
 * the metrics and not from counting.
 */
const sections: SprintNarrative['sections'] = {
  sprint: {
    id: 's',
    name: 'Sprint 7',
    state: 'active',
    startsAt: '2026-03-02T09:00:00.000Z',
    endsAt: '2026-03-16T08:00:00.000Z',
    goal: 'Ship it',
  },
  metrics: { total: 5, completed: 2, addedAfterStart: 1, carryOver: 1 },
  shipped: [
    {
      key: 'QM-1',
      title: 'Login',
      assignee: 'Ada',
      commitShas: ['a1', 'b2', 'c3', 'd4', 'e5'],
      mergeRequests: [{ iid: 42, state: 'merged' }],
    },
    { key: 'QM-2', title: 'Logout', commitShas: [], mergeRequests: [] },
  ],
  addedAfterStart: [{ key: 'QM-3', title: 'Late', createdAt: '2026-03-04T10:00:00.000Z' }],
  carryOver: [],
  atRisk: [{ key: 'QM-4', title: 'Stuck', status: 'In Review', dwellDays: 9 }],
  load: [{ name: 'Ada', ticketsCompleted: 2, ticketsTotal: 3, commits: 8 }],
}

/**
 * 5 days and 3 hours after the start, which makes it day 6. The sprint lasts 13 days and 23 hours,
 * which is rounded to 14.
 */
const now = Date.parse('2026-03-07T12:00:00.000Z')

test('lists the facts that the report may use', () => {
  const prompt = buildSprintNarrativePrompt({ sections, diff: { lines: ['2 more completed'] } }, now)
  expect(prompt).toContain('"Sprint 7" (goal: Ship it)')
  // Compared exactly from the data heading on, blank lines included. The wording of the rules
  // before it can change without breaking this test.
  expect(prompt.slice(prompt.indexOf('### Data'))).toBe(`### Data

Totals: 2/5 tickets completed; 1 added after sprint start; 1 carrying over.
The sprint is still running, on day 6 of 14. Unfinished work is not carried over yet: it may still get done.

Shipped:
- QM-1 Login — Ada [commits a1, b2, c3, d4; MRs !42 (merged)]
- QM-2 Logout [no linked code]

Added after sprint start (scope creep):
- QM-3 Late (created 2026-03-04)

Carrying over (not done):
- (none)

At risk (no status movement):
- QM-4 Stuck — In Review for 9d

Load per person:
- Ada: 2/3 tickets done, 8 commits

Versus previous sprint (previous):
- 2 more completed
Work these comparisons into the Summary section.
The previous sprint is whole and this one is not: lower figures do not make it slower.`)
})

test('says that nothing is completed yet, and compares with nothing', () => {
  const sprint = { ...sections.sprint, state: 'closed' }
  // No `now` is given: a closed sprint gets no line about the current day, so the clock has no
  // influence.
  const prompt = buildSprintNarrativePrompt({
    sections: { ...sections, sprint, shipped: [] },
    diff: { lines: [] },
  })
  expect(prompt).toContain('Shipped:\n- (nothing completed yet)\n')
  expect(prompt).not.toContain('Versus previous sprint')
  expect(prompt).not.toContain('still running')
})
