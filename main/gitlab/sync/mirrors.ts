import { logMain, summarizeError } from '../../log'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { deleteSyncMetadata, getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { hasToStop, store, workOn } from '../../sync/run'
import { fetchGitLabMirror } from '../mirrors/cloneGitLabMirror'
import { isAboutRef } from '../mirrors/isAboutRef'
import { mirrorRefsDigest } from '../mirrors/mirrorFolder'
import { persistMirrorCommits } from '../mirrors/persistMirrorCommits'
import { GITLAB_PROJECT_CONCURRENCY, type GitLabSyncRun, report } from './gitlabRun'
import { MAX_COMMITS_SINCE_LAST_SYNC } from './projectCommits'
import { type ProjectReading, withUnfinished } from './projectReadings'

/**
 * Brings the projects' mirrors up to date, since only they tell which files a commit changed. A mirror that can't be
 * fetched waits for the next sync.
 */
export async function syncMirrors(run: GitLabSyncRun, readings: readonly ProjectReading[]): Promise<void> {
  const mirrored = readings.filter(({ project }) => project.mirrorStatus === 'ready' && project.mirrorPath)
  await workOn(
    run,
    mirrored,
    async (reading, index) => {
      const projectPath = reading.project.pathWithNamespace
      const place = { projectPath, projectIndex: index + 1, projectTotal: mirrored.length }
      report(run, 'mirror', `Fetching mirror for ${projectPath}`, place)
      try {
        await syncMirror(run, reading)
      } catch (error) {
        if (hasToStop(run)) throw error
        logTrouble(reading.project, error)
      }
    },
    GITLAB_PROJECT_CONCURRENCY,
  )
}

function logTrouble({ pathWithNamespace }: GitLabProjectRecord, error: unknown): void {
  const detail = { project: pathWithNamespace, error: summarizeError(error) }
  logMain('warn', 'gitlab.mirrors', 'A mirror could not be brought up to date', detail)
}

/** Where it is noted from when on a mirror's commits are still to be read. */
const unreadMirrorScope = (projectId: string) => `gitlab-unread-mirror:${projectId}`

async function syncMirror(
  run: GitLabSyncRun,
  { project, since, earliestAdded }: ProjectReading,
): Promise<void> {
  const { id: connectionId } = run.connection
  const mirrorPath = project.mirrorPath!
  const scope = unreadMirrorScope(project.id)
  const before = await mirrorRefsDigest(mirrorPath)
  await fetchGitLabMirror(run, project, run.cancellation.signal).catch(error => {
    if (!isAboutRef(error)) throw error
    logTrouble(project, error)
  })
  const hasChanged = !before || before !== (await mirrorRefsDigest(mirrorPath))
  // Without news, the mirror is still read if this sync has added commits: somebody may have fetched them into the
  // mirror before, or deleted them here since.
  if (!hasChanged && !earliestAdded && !getSyncMetadata(connectionId, scope)) return
  // GitLab's lists have brought the new commits already, so only the earliest of those tells from when on their files
  // are missing.
  const begin = since && earliestAdded && earliestAdded < since ? earliestAdded : since
  const from = withUnfinished(connectionId, scope, begin)
  // Noted beforehand: should the reading be cut short, the next fetch would find nothing new.
  await store(run, id => saveSyncMetadata(id, 'gitlab', scope, { since: from }))
  run.commitsSynced += await persistMirrorCommits(run, {
    project,
    mirrorPath,
    linking: run.linking,
    since: from,
    limit: from ? MAX_COMMITS_SINCE_LAST_SYNC : undefined,
  })
  await store(run, id => deleteSyncMetadata(id, scope))
}
