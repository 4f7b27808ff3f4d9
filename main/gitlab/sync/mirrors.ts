import { hasToStop, workOn } from '../../sync/run'
import { fetchGitLabMirror } from '../mirrors/cloneGitLabMirror'
import { mirrorRefsDigest } from '../mirrors/mirrorFolder'
import { persistMirrorCommits } from '../mirrors/persistMirrorCommits'
import { GITLAB_PROJECT_CONCURRENCY, type GitLabSyncRun, report } from './gitlabRun'
import { MAX_COMMITS_SINCE_LAST_SYNC } from './projectCommits'
import type { ProjectReading } from './projectReadings'

/** Only a mirror tells which files a commit changed. One that can't be fetched waits for the next sync. */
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
      }
    },
    GITLAB_PROJECT_CONCURRENCY,
  )
}

async function syncMirror(
  run: GitLabSyncRun,
  { project, since, earliestAdded }: ProjectReading,
): Promise<void> {
  const mirrorPath = project.mirrorPath!
  const before = await mirrorRefsDigest(mirrorPath)
  await fetchGitLabMirror(run, project, run.cancellation.signal)
  if (before && before === (await mirrorRefsDigest(mirrorPath))) return
  // The commits are stored already, so the newest of them no longer tells from where on their files are missing.
  const from = since && earliestAdded && earliestAdded < since ? earliestAdded : since
  run.commitsSynced += await persistMirrorCommits(
    run,
    project,
    mirrorPath,
    from,
    run.linking,
    from ? MAX_COMMITS_SINCE_LAST_SYNC : undefined,
  )
}
