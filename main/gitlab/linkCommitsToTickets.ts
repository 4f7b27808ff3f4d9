/*
 * Finds ticket keys in commit messages, keeps those that pass the check against the known keys,
 * looks up their tickets in one query for all commits, and stores a link for each match.
 */
import { randomUUID } from 'node:crypto'
import type { CommitTicketLink, GitCommit } from '../../shared/gitlabCommits'
import { upsertCommitTicketLinks } from '../store/gitlab/commitTicketLinks'
import { findTicketIdsByJiraKeys, listKnownJiraKeysFromDb } from '../store/jira/ticketKeys'
import { filterParsedKeysToKnown, parseJiraKeysFromCommitMessage } from './jiraKeys'

/** Links commits to the tickets whose keys they mention, and returns how many links that makes. */
export function linkCommitsToTickets(
  jiraConnectionId: string | undefined,
  commits: readonly Pick<GitCommit, 'id' | 'title' | 'message'>[],
  strictKeys: boolean,
  knownKeys?: ReadonlySet<string>,
): number {
  if (jiraConnectionId === undefined || !commits.length) return 0
  const known = knownKeys ?? listKnownJiraKeysFromDb(jiraConnectionId)
  // One entry for each key of a commit, so a commit that mentions two accepted keys gives two
  // entries, and one without any gives none.
  const mentions = commits.flatMap(({ id: commitId, title, message }) =>
    filterParsedKeysToKnown(parseJiraKeysFromCommitMessage(title, message), known, strictKeys).map(
      ({ key: jiraKey, confidence }) => ({ commitId, jiraKey, confidence }),
    ),
  )
  const ticketIds = findTicketIdsByJiraKeys(
    jiraConnectionId,
    mentions.map(({ jiraKey }) => jiraKey),
  )
  const links = mentions.flatMap((mention): CommitTicketLink[] => {
    const ticketId = ticketIds.get(mention.jiraKey)
    // A key for which the store has no ticket gives no link.
    return ticketId ? [{ ...mention, id: randomUUID(), ticketId, linkSource: 'message_parse' }] : []
  })
  if (links.length) upsertCommitTicketLinks(links)
  // Counts the links handed to the store, whether or not they were there before.
  return links.length
}
