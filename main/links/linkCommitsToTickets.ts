/*
 * Turns the keys in commit titles and messages into stored links: the parser finds them,
 * `findMentionedTickets` matches them to tickets, and the result is stored as `message_parse`.
 */
import type { GitCommit } from '../../shared/gitlab/gitlabCommits'
import { upsertCommitTicketLinks } from '../store/gitlab/commitTicketLinks'
import { parseJiraKeysFromCommitMessage } from './jiraKeys'
import { findMentionedTickets } from './mentionedTickets'

/** Links commits to the tickets whose keys they mention, and returns how many links that makes. */
export function linkCommitsToTickets(
  jiraConnectionId: string | undefined,
  commits: readonly Pick<GitCommit, 'id' | 'title' | 'message'>[],
  strictKeys: boolean,
  knownKeys?: ReadonlySet<string>,
): number {
  // Leaves before `findMentionedTickets` would read the known keys from the store.
  if (jiraConnectionId === undefined || !commits.length) return 0
  const mentions = findMentionedTickets(
    jiraConnectionId,
    commits,
    ({ title, message }) => parseJiraKeysFromCommitMessage(title, message),
    { strict: strictKeys, known: knownKeys },
  )
  upsertCommitTicketLinks(
    mentions.map(({ itemId: commitId, ...link }) => ({ ...link, commitId, linkSource: 'message_parse' })),
  )
  // Counts pairs of commit and key, so a commit that names two tickets counts twice. Links that a
  // person has already decided on are included, though they stay as they are.
  return mentions.length
}
