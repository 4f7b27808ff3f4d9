/*
 * Checks the links that join commits, merge requests and people across Jira and GitLab. The first
 * test follows one commit link through parsing, removal by hand and linking by hand. The second
 * stores merge requests twice and then finds them by ticket, text and author. The third walks
 * through the refusals of an identity link before it makes, changes and deletes one, and ends with
 * the listing of Jira users.
 */
import { beforeEach, expect, test } from 'vitest'
import { upsertConnectionToDb } from '../connections/connections'
import { listJiraUsersFromDb, upsertUsers } from '../jira/jiraUsers'
import { upsertTickets } from '../jira/tickets'
import { openTestStore } from '../testing/openTestStore'
import { sampleCommit } from '../testing/sampleCommit'
import { sampleMergeRequest } from '../testing/sampleMergeRequest'
import { sampleTicket } from '../testing/sampleTickets'
import {
  deleteCommitTicketLink,
  listCommitsForTicketFromDb,
  listCommitTicketLinksForCommit,
  readUnlinkedGitCommits,
  upsertCommitTicketLinks,
} from './commitTicketLinks'
import { upsertGitCommits } from './gitCommits'
import { deleteIdentityLink, listIdentityLinksFromDb, upsertIdentityLink } from './identityLinks'
import {
  countMergedMergeRequestsForUsernames,
  listMergeRequestsForTicketFromDb,
  searchMergeRequestsFromDb,
  upsertGitLabMergeRequests,
} from './mergeRequests'
import { upsertMrTicketLinks } from './mrTicketLinks'

// `void` keeps Vitest from treating a returned value as a cleanup function.
beforeEach(() => void openTestStore())

test('a link removed by hand stays away until it is made by hand again', async () => {
  const commit = sampleCommit(1)
  const ticket = sampleTicket(1)
  upsertGitCommits('g', [commit])
  upsertTickets('c', [ticket])
  const link = { id: 'l', commitId: commit.id, ticketId: ticket.id, jiraKey: 'PAY-1' }
  // Stands for a sync that reads the ticket's key in the commit message, and can be repeated at
  // will.
  const parse = () => upsertCommitTicketLinks([{ ...link, linkSource: 'message_parse', confidence: 0.65 }])
  // There is no link yet, so this removal must leave no trace that would stop the first parse.
  deleteCommitTicketLink(commit.id, ticket.id)
  parse()
  expect(listCommitTicketLinksForCommit(commit.id)).toEqual([
    { ...link, linkSource: 'message_parse', confidence: 0.65 },
  ])
  // Now a link exists, and its removal has to outlast the next parse.
  deleteCommitTicketLink(commit.id, ticket.id)
  parse()
  expect([listCommitTicketLinksForCommit(commit.id), listCommitsForTicketFromDb(ticket.id)]).toEqual([[], []])
  const unlinked: object[] = []
  // A commit whose link was removed by hand isn't offered as unlinked either, or it would be taken
  // up for linking again.
  await readUnlinkedGitCommits('g', '9999', found => unlinked.push(found))
  expect(unlinked).toEqual([])
  upsertCommitTicketLinks([{ ...link, linkSource: 'manual', confidence: 1 }])
  // The confidence of 1 is written but not read back for a link made by hand.
  expect(listCommitTicketLinksForCommit(commit.id)).toEqual([{ ...link, linkSource: 'manual' }])
  expect(listCommitsForTicketFromDb(ticket.id)).toEqual([commit])
})

const day = (number: number) => `2025-03-0${number}T09:00:00.000Z`

test('merge requests are found by their ticket, their texts and who made them', () => {
  const merged = { state: 'merged', authorUsername: 'ada', mergedAt: day(3) } as const
  const [first, second] = [sampleMergeRequest(1), sampleMergeRequest(2, merged)]
  // The second merge request is first stored without its merge date. The next call brings that
  // date and a later creation date, and the results below equal `second`, so the merge date is
  // filled in and the first creation date stays.
  upsertGitLabMergeRequests('g', [first, { ...second, mergedAt: undefined }])
  upsertGitLabMergeRequests('g', [{ ...second, createdAt: day(9) }])
  const link = { id: 'l', ticketId: 't', jiraKey: 'PAY-1', linkSource: 'message_parse' } as const
  // An empty list has to be accepted.
  upsertMrTicketLinks([])
  upsertMrTicketLinks([first, second].map(({ id }) => ({ ...link, id, mergeRequestId: id })))
  expect(listMergeRequestsForTicketFromDb('t')).toEqual([second, first])

  expect(searchMergeRequestsFromDb('g', '')).toEqual([second, first])
  // Capitals don't matter in the search, and the state narrows it to the first one.
  expect(searchMergeRequestsFromDb('g', 'FEATURE/', { state: 'opened' })).toEqual([first])
  expect(searchMergeRequestsFromDb('g', 'change', { limit: 1 })).toEqual([second])
  const count = (...bounds: string[]) => countMergedMergeRequestsForUsernames('g', ['ada', 'bo'], ...bounds)
  // Only the merge request merged by 'ada' on day 3 can count. Both bounds include their own day,
  // so day 3 to day 3 gives 1, while from day 4 on, or from day 1 to day 2, gives 0.
  expect([count(), count(day(3), day(3)), count(day(4)), count(day(1), day(2))]).toEqual([1, 1, 0, 0])
  // No usernames means nobody, not everybody.
  expect(countMergedMergeRequestsForUsernames('g', [])).toBe(0)
})

test('people are linked within the active workspace only, one to one', () => {
  const connect = (id: string, providerId: 'jira' | 'gitlab', quartzmillWorkspaceId = 'default') =>
    upsertConnectionToDb({ id, providerId, quartzmillWorkspaceId, displayName: id, status: 'connected' })
  connect('j', 'jira')
  connect('g', 'gitlab')
  connect('j2', 'jira', 'w2')
  connect('g2', 'gitlab', 'w2')
  const people = { jiraUserId: 'ada', gitlabUserId: 'ada-g' }
  const link = (input: Partial<Parameters<typeof upsertIdentityLink>[0]>) =>
    upsertIdentityLink({
      jiraConnectionId: 'j',
      gitlabConnectionId: 'g',
      ...people,
      linkSource: 'manual',
      ...input,
    })
  // The three refusals come in the order of the checks: an unknown connection, two different
  // workspaces, then a shared workspace that isn't the active one.
  expect(() => link({ jiraConnectionId: 'none' })).toThrow('Connection not found.')
  expect(() => link({ jiraConnectionId: 'j2' })).toThrow('Cannot link users across workspaces.')
  expect(() => link({ jiraConnectionId: 'j2', gitlabConnectionId: 'g2' })).toThrow(
    'Connections must belong to the active workspace.',
  )

  // The first link goes to the wrong GitLab user. Linking 'ada' again must correct that row, which
  // is why `stored` expects the same id.
  const { id } = link({ gitlabUserId: 'mistaken' })
  const stored = { id, ...people, linkSource: 'suggested_email', confidence: 0.95 } as const
  expect(link({ linkSource: 'suggested_email', confidence: 0.95 })).toEqual(stored)
  // 'bo' asks for the GitLab user that 'ada' holds, and the listing after it shows that the
  // refusal changed nothing.
  expect(() => link({ jiraUserId: 'bo' })).toThrow('is linked to this GitLab user already.')
  expect(listIdentityLinksFromDb('j', 'g')).toEqual([stored])
  // Deleting an unknown link does no harm to the one that exists.
  deleteIdentityLink('none')
  deleteIdentityLink(id)
  expect(listIdentityLinksFromDb('j', 'g')).toEqual([])

  // Stored with Bo first but listed with Ada first, and Bo has no `email` member at all.
  upsertUsers('j', [
    { id: 'bo', displayName: 'Bo' },
    { id: 'ada', displayName: 'Ada', email: 'a@team.example' },
  ])
  expect(listJiraUsersFromDb('j')).toEqual([
    { id: 'ada', displayName: 'Ada', email: 'a@team.example' },
    { id: 'bo', displayName: 'Bo' },
  ])
})
