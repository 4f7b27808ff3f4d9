/*
 * Does for merge requests what is done for commits, with the source branch as a further and
 * stronger place to find a key. Keys are always strict here, so one that isn't known is dropped
 * before its ticket is looked up.
 */
import type { MergeRequest } from '../../shared/gitlab/mergeRequests'
import { upsertMrTicketLinks } from '../store/gitlab/mrTicketLinks'
import { BRANCH_CONFIDENCE, parseJiraKeysFromMergeRequest } from './jiraKeys'
import { findMentionedTickets } from './mentionedTickets'

/**
 * Links merge requests to the tickets whose keys their branches and texts mention, and returns how many links that
 * makes.
 */
export function linkMergeRequestsToTickets(
  jiraConnectionId: string | undefined,
  mergeRequests: readonly Pick<MergeRequest, 'id' | 'sourceBranch' | 'title' | 'description'>[],
  knownKeys?: ReadonlySet<string>,
): number {
  if (jiraConnectionId === undefined || !mergeRequests.length) return 0
  const mentions = findMentionedTickets(
    jiraConnectionId,
    mergeRequests,
    ({ sourceBranch, title, description }) => parseJiraKeysFromMergeRequest(sourceBranch, title, description),
    { strict: true, known: knownKeys },
  )
  // The confidence tells where a key was found: 0.95 comes from the branch alone, 0.9 and 0.65
  // from title and description. A key in both branch and title counts as `branch`, since the
  // branch is parsed first. This holds only while the other confidences stay below
  // `BRANCH_CONFIDENCE`.
  upsertMrTicketLinks(
    mentions.map(({ itemId: mergeRequestId, ...link }) => ({
      ...link,
      mergeRequestId,
      linkSource: link.confidence >= BRANCH_CONFIDENCE ? 'branch' : 'message_parse',
    })),
  )
  return mentions.length
}
