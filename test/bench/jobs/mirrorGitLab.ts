/*
 * Times a GitLab mirror in a process of its own and sends the figures to the parent. A first sync
 * only warms things up; the second is timed while its request paths are recorded and the event
 * loop is watched. The recorded requests are then repeated without storing anything, as a
 * baseline. Last, one repository is cloned, and reading its commits into the store is compared
 * with a plain `git log`.
 */
import { subscribe } from 'node:diagnostics_channel'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { request } from 'undici'
import { cloneGitLabMirror } from '../../../main/gitlab/mirrors/cloneGitLabMirror'
import { persistMirrorCommits } from '../../../main/gitlab/mirrors/persistMirrorCommits'
import { runGit } from '../../../main/gitlab/mirrors/runGit'
import { beginGitLabWork } from '../../../main/gitlab/projectMirror'
import { refreshGitLabProjects, setSelectedGitLabProjects } from '../../../main/gitlab/projects'
import { syncGitLab } from '../../../main/gitlab/sync/syncGitLab'
import { mapConcurrent } from '../../../main/http/mapConcurrent'
import { storeSecret } from '../../../main/store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../../main/store/connections/connections'
import { getActiveWorkspaceId } from '../../../main/store/workspaces/activeWorkspace'
import { createCancellation } from '../../../main/sync/syncRegistry'
import { newDataFolder, openStoreIn } from '../dataFolders'
import { GITLAB } from '../fillStore'
import { timeOf } from '../measure'

export interface GitLabFigures {
  commits: number
  syncMs: number
  /** How long the same requests take when their answers are only read. */
  readingMs: number
  /**
   * The longest delay of the event loop during the second sync.
   */
  longestBlockMs: number
  /**
   * The time to store the commits from the clone; cloning is not included.
   */
  ingestMs: number
  /** `git log` alone for the same commits. */
  logMs: number
}

/** Mirrors the stand-in twice, since it is slow when it is asked for the first time, and a repository from a clone. */
export async function mirrorGitLab(url: string, token: string): Promise<void> {
  // Runs before the subscription below, so its requests are not recorded.
  await syncAfresh(url, token)
  const sent: string[] = []
  subscribe('undici:request:create', message => {
    sent.push((message as { request: { path: string } }).request.path)
  })
  const delays = monitorEventLoopDelay({ resolution: 1 })
  delays.enable()
  const { commits, syncMs } = await syncAfresh(url, token)
  // Stops here so that the repeated requests and the work on the clone do not count as blocking.
  // The maximum stays readable.
  delays.disable()

  const headers = { 'private-token': token }
  // `splice` hands over the recorded paths and leaves `sent` empty. The repeated requests are
  // recorded as well, and would otherwise lengthen the list being worked through.
  const readingMs = await timeOf(() =>
    mapConcurrent(sent.splice(0), 3, async path => {
      const answer = await request(url + path, { headers })
      return void (await answer.body.json())
    }),
  )

  const [project] = await refreshGitLabProjects()
  const run = await beginGitLabWork()
  const repository = await cloneGitLabMirror(run, project!)
  const ingestMs = await timeOf(() =>
    persistMirrorCommits(run, { project: project!, mirrorPath: repository, linking: {} }),
  )
  const logMs = await timeOf(() => runGit(['log', '--all', '--name-status', '-n', '500'], { repository }))
  // The histogram counts in nanoseconds: 12,000,000 becomes 12 ms.
  const longestBlockMs = delays.max / 1e6
  const figures: GitLabFigures = { commits, syncMs, readingMs, longestBlockMs, ingestMs, logMs }
  process.send?.(figures)
}

/**
 * Opens a new store for each call, so the second sync cannot build on the commits of the first.
 * The store has to be open before the connection, the token and the project selection are written
 * to it.
 */
async function syncAfresh(url: string, token: string): Promise<{ commits: number; syncMs: number }> {
  openStoreIn(newDataFolder())
  upsertConnectionToDb({
    id: GITLAB,
    quartzmillWorkspaceId: getActiveWorkspaceId(),
    providerId: 'gitlab',
    displayName: 'GitLab',
    baseUrl: url,
    status: 'connected',
  })
  storeSecret(GITLAB, 'personalAccessToken', token)
  setSelectedGitLabProjects((await refreshGitLabProjects()).map(({ id }) => id))
  // Set from inside the callback, because `timeOf` hands back the duration and not the result.
  let commits = 0
  const syncMs = await timeOf(async () => {
    commits = (await syncGitLab({ cancellation: createCancellation() })).commitsSynced
  })
  return { commits, syncMs }
}
