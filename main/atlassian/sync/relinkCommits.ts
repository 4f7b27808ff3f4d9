import { linkCommitsToTickets } from '../../links/linkCommitsToTickets'
import { linkMergeRequestsToTickets } from '../../links/linkMergeRequestsToTickets'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { listUnlinkedGitCommitsFromDb } from '../../store/gitlab/commitTicketLinks'
import { listUnlinkedMergeRequestsFromDb } from '../../store/gitlab/mergeRequests'
import { listKnownJiraKeysFromDb } from '../../store/jira/ticketKeys'
import { store } from '../../sync/run'
import type { JiraSyncRun } from './jiraRun'

const MAX_COMMITS_TO_RELINK_AFTER_JIRA_SYNC = 5000
const PORTION = 500

/** Commits and merge requests may be here before the tickets that they mention. */
export async function relinkCachedGitCommitsToFreshJiraTickets(run: JiraSyncRun): Promise<void> {
  const { quartzmillWorkspaceId } = run.connection
  const gitlab = findConnectionByWorkspaceAndProviderFromDb(quartzmillWorkspaceId, 'gitlab')
  if (gitlab?.status !== 'connected') return
  const limit = MAX_COMMITS_TO_RELINK_AFTER_JIRA_SYNC
  const commits = listUnlinkedGitCommitsFromDb(gitlab.id, limit)
  const mergeRequests = listUnlinkedMergeRequestsFromDb(gitlab.id, limit)
  if (!commits.length && !mergeRequests.length) return
  const knownKeys = listKnownJiraKeysFromDb(run.connection.id)
  await inPortions(run, commits, (connectionId, portion) =>
    linkCommitsToTickets(connectionId, portion, true, knownKeys),
  )
  await inPortions(run, mergeRequests, (connectionId, portion) =>
    linkMergeRequestsToTickets(connectionId, portion, knownKeys),
  )
}

async function inPortions<Item>(
  run: JiraSyncRun,
  items: readonly Item[],
  link: (connectionId: string, portion: Item[]) => void,
): Promise<void> {
  for (let start = 0; start < items.length; start += PORTION) {
    const portion = items.slice(start, start + PORTION)
    await store(run, connectionId => link(connectionId, portion))
  }
}
