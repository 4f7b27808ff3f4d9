/*
 * Checks the step counts and percentages of the progress reporter by feeding it phases and ticket
 * counts and reading back the last record. The reporter keeps its steps and totals between calls,
 * so within a test each expectation builds on the ticks before it, and their order matters.
 */
import { expect, test } from 'vitest'
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'
import { createSyncProgressReporter } from './progressReporter'

function reporter() {
  const records: JiraSyncProgress[] = []
  const { report, ...rest } = createSyncProgressReporter(record => records.push(record))
  const last = (phase: JiraSyncProgress['phase'], ticketsSynced = 0, setupTick = false) => {
    report({ phase, message: '', pagesSynced: 0, ticketsSynced }, { setupTick })
    const { stepIndex, stepTotal, percent, ticketsTotal } = records.at(-1)!
    return [stepIndex, stepTotal, percent, ticketsTotal]
  }
  return { ...rest, last }
}

test('climbs through the setup, then with the tickets', () => {
  const { last, setSetupStepsTotal, setTicketsTotal } = reporter()
  // The total is still 1 step, so a single tick completes the setup, whose 12 percent is held at
  // 11.
  expect(last('projects', 0, true)).toEqual([1, 1, 11, undefined])
  setSetupStepsTotal(9)
  setTicketsTotal(1000)
  const setup = ['projects', 'sprints', 'sprints', 'statuses', 'statuses'] as const
  expect(setup.map(phase => last(phase, 0, true))).toEqual([
    [2, 9, 3, 1000],
    [3, 9, 4, 1000],
    [4, 9, 5, 1000],
    [5, 9, 7, 1000],
    [6, 9, 8, 1000],
  ])
  const percent = (phase: JiraSyncProgress['phase'], tickets: number) => last(phase, tickets)[2]
  // Six of nine steps give 8, and 500 of 1000 tickets add 41. Tickets beyond the total add no more
  // than the full 82.
  expect([0, 500, 1000, 4000].map(tickets => percent('tickets', tickets))).toEqual([8, 49, 90, 90])
  expect([percent('changelog', 900), percent('confluence', 900), percent('complete', 900)]).toEqual([
    8, 96, 100,
  ])
  expect([percent('cancelled', 250), percent('cancelled', 4000)]).toEqual([25, 99])
})

test('does without a total of tickets, and never counts more steps than there are', () => {
  const { last, setSetupStepsTotal } = reporter()
  setSetupStepsTotal(2)
  // The third tick has no step left to count, so the index stays at 2.
  for (let step = 0; step < 3; step += 1) last('sprints', 0, true)
  expect(last('tickets', 50)).toEqual([2, 2, 11, undefined])
  expect(last('cancelled', 50)).toEqual([2, 2, 99, undefined])
})
