/*
 * Brings a project's merge requests up to date from a cursor kept per project in the sync
 * metadata. The pages are first gathered in memory, then stored, linked to tickets and counted in
 * one step that also moves the cursor. A request that fails on the way therefore leaves both the
 * records and the cursor as they were.
 */
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { linkMergeRequestsToTickets } from '../../links/linkMergeRequestsToTickets'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { type MergeRequestRecord, upsertGitLabMergeRequests } from '../../store/gitlab/mergeRequests'
import { countMergesOnce } from '../../store/gitlab/repeatedCommits'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { stopIfAsked, store } from '../../sync/run'
import { listGitLabMergeRequests } from '../client/mergeRequests'
import type { GitLabSyncRun } from './gitlabRun'
import { INCREMENTAL_SYNC_OVERLAP_MS, isStillToCome } from './projectReadings'

/**
 * Ten pages of 50 limit one run to 500 merge requests per project.
 */
const MR_SYNC_PAGE_SIZE = 50
const MAX_MR_PAGES_PER_PROJECT = 10

const mergeRequestSyncScope = (projectId: string) => syncScopes.mergeRequests + projectId

/** Reads the merge requests that changed since the last time, and stores all of them or none. */
export async function syncProjectMergeRequests(
  run: GitLabSyncRun,
  project: GitLabProjectRecord,
): Promise<void> {
  const scope = mergeRequestSyncScope(project.id)
  const cursor = getSyncMetadata<{ lastSyncedAt?: string }>(run.connection.id, scope)?.lastSyncedAt
  // Taken before the first request, so that a merge request changed while the pages are read is
  // found again next time.
  const beganAt = serviceTime(run)
  const isKnown = cursor !== undefined && !isStillToCome(run, cursor)
  // A cursor of 12:00 asks for changes since 11:50. Without a cursor, or with one over an hour
  // ahead, no time limit is set.
  const updatedAfter = isKnown ? subtractOverlap(cursor, INCREMENTAL_SYNC_OVERLAP_MS) : undefined
  const changed = await readMergeRequests(run, project, updatedAfter)
  await store(run, connectionId => {
    const { jiraConnectionId, knownKeys } = run.linking
    upsertGitLabMergeRequests(connectionId, changed)
    run.linksCreated += linkMergeRequestsToTickets(jiraConnectionId, changed, knownKeys)
    saveSyncMetadata(connectionId, 'gitlab', scope, { lastSyncedAt: beganAt })
    countMergesOnce(project.id, project.pathWithNamespace)
  })
}

async function readMergeRequests(
  run: GitLabSyncRun,
  project: GitLabProjectRecord,
  updatedAfter: string | undefined,
): Promise<MergeRequestRecord[]> {
  const found: MergeRequestRecord[] = []
  for (let page = 1; page <= MAX_MR_PAGES_PER_PROJECT; page += 1) {
    stopIfAsked(run)
    const query = { perPage: MR_SYNC_PAGE_SIZE, page, updatedAfter }
    const listed = await listGitLabMergeRequests(run, project, query)
    found.push(...listed)
    // A short page is the last one. If the last page holds exactly 50, one more request finds an
    // empty page.
    if (listed.length < MR_SYNC_PAGE_SIZE) break
  }
  return found
}
