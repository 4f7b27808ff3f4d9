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
 * One clone or fetch at a time works on a project's mirror, whoever asked for it: the next waits for its end. `signal`
 * is that of the sync which wants it, if one does.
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

/** False when no clone or fetch of the project runs. */
export function cancelGitLabMirrorJob(projectId: string): boolean {
  const jobs = jobsOf(projectId)
  for (const { stop } of jobs) stop.abort()
  return jobs.length > 0
}

/** Settles when none of them works on the connection's mirrors any more. */
export async function endMirrorJobs(connectionId: string): Promise<void> {
  const ids = gitlabProjectId(connectionId, '')
  const jobs = [...activeMirrorJobs].filter(({ projectId }) => projectId.startsWith(ids))
  for (const { stop } of jobs) stop.abort()
  await Promise.allSettled(jobs.map(({ ended }) => ended))
}

function jobsOf(projectId: string): MirrorJob[] {
  return [...activeMirrorJobs].filter(job => job.projectId === projectId)
}
