import { linkCommitsToTickets } from '../../gitlab/linkCommitsToTickets'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { listUnlinkedGitCommitsFromDb } from '../../store/gitlab/commitTicketLinks'
import { listKnownJiraKeysFromDb } from '../../store/jira/ticketKeys'
import { store } from '../../sync/run'
import type { JiraSyncRun } from './jiraRun'

const MAX_COMMITS_TO_RELINK_AFTER_JIRA_SYNC = 5000
const PORTION = 500

/** Commits may be here before the tickets that they mention. */
export async function relinkCachedGitCommitsToFreshJiraTickets(run: JiraSyncRun): Promise<void> {
  const { quartzmillWorkspaceId } = run.connection
  const gitlab = findConnectionByWorkspaceAndProviderFromDb(quartzmillWorkspaceId, 'gitlab')
  if (gitlab?.status !== 'connected') return
  const commits = listUnlinkedGitCommitsFromDb(gitlab.id, MAX_COMMITS_TO_RELINK_AFTER_JIRA_SYNC)
  if (!commits.length) return
  const knownKeys = listKnownJiraKeysFromDb(run.connection.id)
  for (let start = 0; start < commits.length; start += PORTION) {
    const portion = commits.slice(start, start + PORTION)
    await store(run, connectionId => linkCommitsToTickets(connectionId, portion, true, knownKeys))
  }
}
