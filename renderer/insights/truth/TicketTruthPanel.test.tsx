import { expect, test } from 'vitest'
import type { TicketTruth } from '../../../shared/insights/insights'
import { draw, host } from '../../foundation/testing/draw'
import { formatDate } from '../../model/formatDate'
import { answerWith } from '../testing/answerWith'
import { formatDwell, TicketTruthPanel } from './TicketTruthPanel'

const at = '2027-03-07T14:12:00.000Z'
/**
 * Only the fields the panel reads are filled, hence the cast.
 */
const truth = {
  ticket: { createdAt: at },
  transitions: [
    { toStatus: 'To Do', at, dwellDays: 0 },
    { fromStatus: 'To Do', toStatus: 'Done', actor: 'Ines', at, dwellDays: 1.5 },
  ],
  commits: [{ committedAt: at }],
  mergeRequests: [{ iid: 7, title: 'Fix', state: 'opened', updatedAt: at, webUrl: 'https://git.example/7' }],
  realityChecks: ['Marked Done but 1 merge request is still open.'],
} as unknown as TicketTruth

test('a ticket tells its way, follows a save and a sync of its code, and never shows the way of another', async () => {
  const answers: Record<string, TicketTruth> = {
    a: truth,
    b: { ...truth, transitions: [], mergeRequests: [], realityChecks: [] },
  }
  // Looks the answer up at each call, so answers replaced later in the test are served at the next
  // read.
  answerWith({ getTicketTruth: async id => answers[id] })
  draw(<TicketTruthPanel ticket={{ id: 'a', updatedAt: at }} />)
  // Uses the panel's own formatter, so the expected texts hold in any time zone.
  const day = formatDate(at)
  const steps = () => [...host.querySelectorAll('li')].map(step => step.textContent)
  await expect
    .poll(steps)
    .toEqual([
      `Created${day}`,
      `To Do${day} · 1h in status`,
      `To Do → Done${day} · Ines · 2d in status`,
      `1 linked commitlatest ${day}`,
      `!7 Fixopened · ${day}`,
    ])
  expect(host.textContent).toContain('Marked Done but')

  // The new answer shows only because updatedAt changes with it. In the next step syncedAt alone
  // changes.
  answers.a = { ...truth, transitions: [], commits: [], mergeRequests: [] }
  draw(<TicketTruthPanel ticket={{ id: 'a', updatedAt: 'later' }} />)
  await expect.poll(steps).toEqual([`Created${day}`])
  answers.a = { ...truth, transitions: [], commits: [] }
  draw(<TicketTruthPanel ticket={{ id: 'a', updatedAt: 'later' }} syncedAt="now" />)
  await expect.poll(steps).toEqual([`Created${day}`, `!7 Fixopened · ${day}`])
  // Checked at once, without polling: the steps of the former ticket must be gone before the new
  // answer arrives. The answer for b has only a commit, which draws nothing either.
  draw(<TicketTruthPanel ticket={{ id: 'b', updatedAt: at }} />)
  expect(host.textContent).toBe('')
})

test('a stay in a status is told in hours, from a day on in days', () => {
  // 0.99 days are 23.76 hours and round to 24h, while 1.5 days round up to 2d.
  expect([0, 0.99, 1, 1.5].map(formatDwell)).toEqual(['1h', '24h', '1d', '2d'])
})
