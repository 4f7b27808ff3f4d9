import { DAY_MS } from '../../../shared/dayMs'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { parseJiraKeysFromCommitMessage } from '../../links/jiraKeys'
import { linkCommitsToTickets } from '../../links/linkCommitsToTickets'
import { linkMergeRequestsToTickets } from '../../links/linkMergeRequestsToTickets'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { readUnlinkedGitCommits } from '../../store/gitlab/commitTicketLinks'
import { listUnlinkedMergeRequestsFromDb } from '../../store/gitlab/mergeRequests'
import { listKnownJiraKeysFromDb } from '../../store/jira/ticketKeys'
import { store } from '../../sync/run'
import type { JiraSyncRun } from './jiraRun'

const MAX_MERGE_REQUESTS = 5000
const PORTION = 500
/**
 * For how many days a commit with links is looked at again. It may mention several tickets, of which one is there and
 * another is yet to come.
 */
const RELINKED_DAYS = 7

/** Links commits and merge requests to tickets that have only come after them. */
export async function relinkCachedGitCommitsToFreshJiraTickets(run: JiraSyncRun): Promise<void> {
  const { quartzmillWorkspaceId } = run.connection
  const gitlab = findConnectionByWorkspaceAndProviderFromDb(quartzmillWorkspaceId, 'gitlab')
  if (gitlab?.status !== 'connected') return
  const knownKeys = listKnownJiraKeysFromDb(run.connection.id)
  const recent = new Date(Date.now() - RELINKED_DAYS * DAY_MS).toISOString()
  const commits: Pick<GitCommit, 'id' | 'title' | 'message'>[] = []
  // Only commits that mention a ticket are kept in memory: of a hundred thousand, most may mention none.
  await readUnlinkedGitCommits(gitlab.id, recent, commit => {
    const mentioned = parseJiraKeysFromCommitMessage(commit.title, commit.message)
    if (mentioned.some(({ key }) => knownKeys.has(key))) commits.push(commit)
  })
  const mergeRequests = listUnlinkedMergeRequestsFromDb(gitlab.id, MAX_MERGE_REQUESTS)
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
