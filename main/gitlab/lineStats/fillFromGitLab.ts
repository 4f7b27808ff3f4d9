import { failedWith } from '../../http/errors'
import { sleep } from '../../http/sleep'
import { summarizeError } from '../../log'
import type { GitCommitRecord } from '../../store/gitlab/commitRecords'
import { upsertGitCommits } from '../../store/gitlab/gitCommits'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { store } from '../../sync/run'
import { getGitLabCommit, listGitLabCommits } from '../client/commits'
import { classifyGitLabFailure, isRefusedProject, isRefusedToken } from './gitlabFailures'
import { countDone, type LineStatRun, logBackfill, recordFailure, reportProgress } from './lineStatRun'

const LIST_PAGE_SIZE = 100
const MAX_LIST_PAGES = 300
const PAGE_PAUSE_MS = 100
const PER_COMMIT_DELAY_MS = 50
const REPORTED_EVERY = 25
const MAX_ATTEMPTS = 4

/** Whether it is useless to go on: a refused token ends the whole run, a refused project its own part of it. */
const isFinal = (run: LineStatRun, error: unknown) =>
  run.isOver || isRefusedToken(error) || isRefusedProject(error)

/**
 * Reads line counts from GitLab's list of commits, a hundred in each request. None of the pending commits is older than
 * `since`, so the reading ends there.
 */
export async function fillFromList(
  run: LineStatRun,
  project: GitLabProjectRecord,
  pending: Set<string>,
  since: string,
): Promise<void> {
  const { pathWithNamespace, source } = project
  const before = run.updated
  const start = { pending: pending.size, gitlabProjectId: source.externalId }
  logBackfill('info', `GitLab list API (all branches, no date filter) for ${pathWithNamespace}`, start)
  try {
    for (let page = 1; page <= MAX_LIST_PAGES && pending.size; page += 1) {
      if (page > 1) await sleep(PAGE_PAUSE_MS)
      const commits = await listGitLabCommits(run, project, {
        page,
        perPage: LIST_PAGE_SIZE,
        allBranches: true,
      })
      const wanted = commits.filter(({ sha }) => pending.has(sha))
      await takeCommits(run, wanted)
      for (const { sha } of wanted) pending.delete(sha)
      if (commits.length < LIST_PAGE_SIZE || commits.every(({ committedAt }) => committedAt < since)) break
    }
    const done = { updated: run.updated - before, remaining: pending.size }
    logBackfill('info', `List API pass done for ${pathWithNamespace}`, done)
  } catch (error) {
    logBackfill('error', `List API failed for ${pathWithNamespace}`, {
      gitlabProjectId: source.externalId,
      bucket: classifyGitLabFailure(error),
      error: summarizeError(error),
    })
    if (isFinal(run, error)) throw error
  }
}

/** Asks GitLab for each commit that is left. With a request for every one of them, this is the dearest way. */
export async function fillOneByOne(
  run: LineStatRun,
  project: GitLabProjectRecord,
  pending: Set<string>,
): Promise<void> {
  if (!pending.size) return
  reportProgress(run, project, `GitLab API fallback for ${project.pathWithNamespace}…`)
  for (const sha of [...pending]) {
    try {
      await takeCommits(run, [await getGitLabCommitWithRetry(run, project, sha)])
    } catch (error) {
      if (isFinal(run, error)) throw error
      if (failedWith(error, 404)) run.unreachable += 1
      else recordFailure(run, project, sha, error)
    }
    pending.delete(sha)
    const done = countDone(run)
    if (done === run.total || done % REPORTED_EVERY === 0) {
      const numbers = `${done.toLocaleString()} of ${run.total.toLocaleString()}`
      reportProgress(run, project, `Resolving remaining commits (${numbers})…`)
    }
    await sleep(PER_COMMIT_DELAY_MS)
  }
}

async function takeCommits(run: LineStatRun, commits: GitCommitRecord[]): Promise<void> {
  const counted = commits.filter(commit => commit.linesTotal !== undefined)
  if (counted.length) await store(run, connectionId => upsertGitCommits(connectionId, counted))
  run.updated += counted.length
  run.skipped += commits.length - counted.length
}

/** A rate limit that outlasts the request's own repetitions gets some more time. */
async function getGitLabCommitWithRetry(
  run: LineStatRun,
  project: GitLabProjectRecord,
  sha: string,
): Promise<GitCommitRecord> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await getGitLabCommit(run, project, sha)
    } catch (error) {
      if (!failedWith(error, 429) || attempt === MAX_ATTEMPTS) throw error
      const wait = 1500 * attempt ** 2
      const detail = { project: project.pathWithNamespace, attempt }
      logBackfill('warn', `Rate limited on ${sha}, waiting ${wait}ms`, detail)
      await sleep(wait)
    }
  }
}
