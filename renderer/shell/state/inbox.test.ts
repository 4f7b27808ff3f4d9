/*
 * Checks the inbox lists at a fixed time, first from the builder itself and then through the
 * caching selector with a faked clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import type { Status, Ticket } from '../../../shared/jira/jiraTickets'
import { openShell } from '../testing/openShell'
import { inboxSections } from './derive'
import { buildInboxSections } from './inbox'

const NOW = Date.parse('2026-03-10T12:00:00.000Z')
/**
 * Holds just the fields that the inbox reads. A `daysAgo` of 1 gives 2026-03-09T12:00:00.000Z.
 */
const ticket = (key: string, category: Status['category'], daysAgo: number, assignee?: string) =>
  ({
    key,
    status: { category },
    assignee: assignee && { id: assignee },
    updatedAt: new Date(NOW - daysAgo * DAY_MS).toISOString(),
  }) as Ticket

test('sorts tickets into what is mine, what moved and what is stuck', () => {
  const tickets = [
    ticket('MINE-OLD', 'todo', 9, 'me'),
    ticket('MINE-DONE', 'done', 1, 'me'),
    ticket('MINE-NEW', 'in_progress', 1, 'me'),
    ticket('STUCK', 'in_progress', 4, 'you'),
    ticket('STUCK-LONG', 'in_progress', 12),
    ticket('NEVER', 'in_progress', 0),
  ]
  // Replaces the helper's time: NEVER is in progress, yet is expected in none of the lists below.
  tickets[5]!.updatedAt = ''
  const keys = (list: Ticket[]) => list.map(({ key }) => key)

  const { mine, recentlyChanged, stuckInProgress } = buildInboxSections(tickets, 'me', NOW)
  expect(keys(mine)).toEqual(['MINE-NEW', 'MINE-OLD'])
  // Both are one day old, so the stable sort leaves them in input order. Being done bars a ticket
  // from `mine` alone.
  expect(keys(recentlyChanged)).toEqual(['MINE-DONE', 'MINE-NEW'])
  // Longest stuck first: 12 days before 4.
  expect(keys(stuckInProgress)).toEqual(['STUCK-LONG', 'STUCK'])
  expect(buildInboxSections(tickets, '', NOW).mine).toEqual([])
})

test('a ticket becomes stuck in time, also while no sync brings anything new', () => {
  vi.useFakeTimers({ now: NOW })
  onTestFinished(() => void vi.useRealTimers())
  // The same state object serves both counts, so only the passing of time can make the selector
  // compute anew.
  const state = openShell({}, { tickets: [ticket('A', 'in_progress', 1)] }).store.get()
  const counts = () => {
    const { recentlyChanged, stuckInProgress } = inboxSections(state)
    return [recentlyChanged.length, stuckInProgress.length]
  }
  expect(counts()).toEqual([1, 0])
  // The ticket is now 4 days old, beyond both the 48 hours and the 3 days.
  vi.setSystemTime(NOW + 3 * DAY_MS)
  expect(counts()).toEqual([0, 1])
})
