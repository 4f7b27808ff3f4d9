import { gitlabProjectId } from '../../store/gitlab/recordIds'
import { GIT_CANCELLED } from './runGit'

interface MirrorJob {
  projectId: string
  stop: AbortController
  ended: Promise<unknown>
}

/** The clones and fetches that run or wait, in the order in which they were asked for. */
const activeMirrorJobs = new Set<MirrorJob>()

/**
 * Runs a clone or fetch of a project's mirror once all that were asked for earlier have ended, whoever asked for them.
 * A sync that wants it passes its own `signal`, so that it ends with the sync.
 */
export async function runMirrorJob<Result>(
  projectId: string,
  signal: AbortSignal | undefined,
  run: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const earlier = jobsOf(projectId).map(({ ended }) => ended)
  const stop = new AbortController()
  const both = signal ? AbortSignal.any([signal, stop.signal]) : stop.signal
  const result = Promise.allSettled(earlier).then(() => {
    if (both.aborted) throw new Error(GIT_CANCELLED)
    return run(both)
  })
  const job = { projectId, stop, ended: result }
  activeMirrorJobs.add(job)
  try {
    return await result
  } finally {
    activeMirrorJobs.delete(job)
  }
}

/** Ends the clones and fetches of a project, and says whether there were any. */
export function cancelGitLabMirrorJob(projectId: string): boolean {
  const jobs = jobsOf(projectId)
  for (const { stop } of jobs) stop.abort()
  return jobs.length > 0
}

/** Ends all clones and fetches of a connection's mirrors, and settles once none of them is at work any more. */
export async function endMirrorJobs(connectionId: string): Promise<void> {
  const ids = gitlabProjectId(connectionId, '')
  const jobs = [...activeMirrorJobs].filter(({ projectId }) => projectId.startsWith(ids))
  for (const { stop } of jobs) stop.abort()
  await Promise.allSettled(jobs.map(({ ended }) => ended))
}

function jobsOf(projectId: string): MirrorJob[] {
  return [...activeMirrorJobs].filter(job => job.projectId === projectId)
}
