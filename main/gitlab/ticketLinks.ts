import { randomUUID } from 'node:crypto'
import type { CommitTicketLink } from '../../shared/gitlab/gitlabCommits'
import type { MergeRequest } from '../../shared/gitlab/mergeRequests'
import type { Ticket } from '../../shared/jira/jiraTickets'
import {
  deleteCommitTicketLink,
  listCommitTicketLinksForCommit,
  upsertCommitTicketLinks,
} from '../store/gitlab/commitTicketLinks'
import { listMergeRequestsForTicketFromDb } from '../store/gitlab/mergeRequests'
import { findNewestState } from '../store/gitlab/repeatedCommits'
import { getTicketFromDb } from '../store/jira/tickets'

/** Links a commit to a ticket by hand, and returns all links that the commit then has. */
export function manualLinkCommitTicket(
  commitId: string,
  ticketId: string,
  jiraKey: string,
): CommitTicketLink[] {
  upsertCommitTicketLinks(
    statesOf(commitId).map(stateId => ({
      id: randomUUID(),
      commitId: stateId,
      ticketId,
      jiraKey,
      linkSource: 'manual',
      confidence: 1,
    })),
  )
  return listCommitTicketLinksForCommit(commitId)
}

/** Takes a link away by hand, and returns those that the commit still has. */
export function manualUnlinkCommitTicket(commitId: string, ticketId: string): CommitTicketLink[] {
  for (const stateId of statesOf(commitId)) deleteCommitTicketLink(stateId, ticketId)
  return listCommitTicketLinksForCommit(commitId)
}

/**
 * The commit and its newest state, if it was rebased or the like since. Tickets show a commit in that state, so what is
 * decided about an earlier one has to hold for it too.
 */
function statesOf(commitId: string): string[] {
  const newestId = findNewestState(commitId)
  return newestId === undefined ? [commitId] : [commitId, newestId]
}

/** The tickets that a commit belongs to, and the merge requests of those. */
export function listItemsLinkedToCommit(commitId: string): {
  tickets: Ticket[]
  mergeRequests: MergeRequest[]
} {
  const tickets = listCommitTicketLinksForCommit(commitId).flatMap(
    ({ ticketId }) => getTicketFromDb(ticketId) ?? [],
  )
  const mergeRequests = tickets.flatMap(({ id }) => listMergeRequestsForTicketFromDb(id))
  return { tickets, mergeRequests: [...new Map(mergeRequests.map(found => [found.id, found])).values()] }
}
