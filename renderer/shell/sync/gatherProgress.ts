/*
 * Merges sync reports that pile up unseen, so that whoever takes them handles one or two instead
 * of all. An end is kept even when newer steps follow, and two Jira ends become one whose changes
 * cover both syncs.
 */
import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import type { JiraSyncChanges, JiraSyncProgress } from '../../../shared/jira/jiraSync'

/** What counts of several syncs that nobody saw: the newest step, and before it one end, which has the lists read. */
export function gatherJiraProgress(
  waiting: readonly JiraSyncProgress[],
  progress: JiraSyncProgress,
): JiraSyncProgress[] {
  const ended = waiting.find(({ phase }) => phase === 'complete')
  if (!ended) return [progress]
  return progress.phase === 'complete'
    ? [{ ...progress, ...joinChanges(ended, progress) }]
    : [ended, progress]
}

export function gatherGitLabProgress(
  waiting: readonly GitLabSyncProgress[],
  progress: GitLabSyncProgress,
): GitLabSyncProgress[] {
  // A newer end replaces the earlier one outright: unlike Jira's, nothing is joined here.
  const ended = waiting.find(({ phase }) => phase === 'complete')
  return ended && progress.phase !== 'complete' ? [ended, progress] : [progress]
}

/**
 * The later sync has the last word on each ticket. Changed A and B, then changed C and gone B,
 * gives changed A and C, gone B. A list that either sync lacks stays undefined in the result,
 * whereas an empty one joins normally.
 */
function joinChanges(earlier: JiraSyncChanges, later: JiraSyncChanges): JiraSyncChanges {
  const join = (name: 'changedTicketIds' | 'goneTicketIds', since: string[] = []) => {
    const [before, after] = [earlier[name], later[name]]
    return before && after && [...new Set([...before.filter(id => !since.includes(id)), ...after])]
  }
  return {
    changedTicketIds: join('changedTicketIds', later.goneTicketIds),
    goneTicketIds: join('goneTicketIds', later.changedTicketIds),
    listsChanged: earlier.listsChanged || later.listsChanged,
  }
}
