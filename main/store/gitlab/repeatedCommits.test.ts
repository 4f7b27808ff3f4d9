/*
 * Checks that three stored states of one rebased commit count as one, whichever reader is asked.
 * It fills a test store with the commits, their changed path and their ticket links, then collects
 * one number from each reader and compares them together.
 */
import { expect, test } from 'vitest'
import { upsertConnectionToDb } from '../connections/connections'
import { readCommitRows, sumUpCommits } from '../insights/analyticsRows'
import { listCodeWithoutMovement } from '../insights/radarRows'
import { codeEvidenceByTicket } from '../insights/sprintTickets'
import { readSignedCommits } from '../insights/teamActivity'
import { upsertTickets } from '../jira/tickets'
import { openTestStore } from '../testing/openTestStore'
import { sampleCommit } from '../testing/sampleCommit'
import { sampleTicket } from '../testing/sampleTickets'
import { queryFileChurnFromDb, upsertCommitChangedPaths } from './commitChangedPaths'
import { upsertCommitTicketLinks } from './commitTicketLinks'
import { upsertGitCommits } from './gitCommits'
import { listCommitsWithoutLineStats } from './missingLineStats'

test('what was rebased is told once, whoever reads it', async () => {
  openTestStore()
  // Title and authoring time are the same for all three states, as countCommitsOnce only compares
  // commits written at the same time and matches them by author and title.
  const written = { title: 'PAY-1 Pay', authoredAt: '2025-03-01T08:00:00.000Z' }
  const states = [1, 2, 3].map(day => sampleCommit(day, written))
  const [{ projectId }] = states as [(typeof states)[0]]
  const { id: ticketId, key: jiraKey } = sampleTicket(1)
  const connection = { quartzmillWorkspaceId: 'default', displayName: 'GitLab', status: 'connected' } as const
  upsertConnectionToDb({ ...connection, id: 'g', providerId: 'gitlab' })
  upsertTickets('c', [sampleTicket(1)])
  upsertGitCommits('g', states)
  for (const { id } of states) upsertCommitChangedPaths(id, [{ path: 'pay.ts', changeType: 'modified' }])
  // Each state gets its own link to the ticket, so a reader that ignored the uncounted mark would
  // find three commits there.
  upsertCommitTicketLinks(
    states.map(({ id }) => ({ id, commitId: id, ticketId, jiraKey, linkSource: 'message_parse' })),
  )

  const [since, until] = ['2025-03-01', '2025-04-01']
  let analytics = 0
  await readCommitRows('g', [projectId], since, until, () => analytics++)
  const counts = {
    analytics,
    earlierPeriod: sumUpCommits('g', [projectId], { since, until }).commits,
    team: (await readSignedCommits('g', [projectId], since)).length,
    sprint: codeEvidenceByTicket([ticketId]).get(ticketId)?.length,
    unmovedTicket: listCodeWithoutMovement('c', since, until)[0]?.recentCommits,
    files: (await queryFileChurnFromDb('g'))[0]?.commitCount,
    linesToCount: listCommitsWithoutLineStats('g', projectId, since).length,
  }
  // Only the wrong counts remain, so a failure names its readers, for example team with 3. A
  // lookup that finds nothing gives undefined, which fails as well.
  expect(Object.entries(counts).filter(([, count]) => count !== 1)).toEqual([])
})
