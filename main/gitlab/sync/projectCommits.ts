import { failedWith } from '../../http/errors'
import { findStoredShas } from '../../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../../store/gitlab/commitRecords'
import {
  type GitLabProjectRecord,
  getGitCommitSyncStatsForProject,
  getGitLabProjectFromDb,
  updateGitLabProjectLastSyncedAt,
} from '../../store/gitlab/gitlabProjects'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { listGitLabCommits } from '../client/commits'
import { storeCommits } from '../storeCommits'
import { type GitLabSyncRun, report } from './gitlabRun'
import { beginReading, endReading, isGitLabProjectIdle, type ProjectReading } from './projectReadings'

export const COMMITS_PAGE_SIZE = 50
/** How many commits are read of a project at first. */
const INITIAL_MAX_COMMITS_PER_PROJECT = 500
export const MAX_COMMITS_SINCE_LAST_SYNC = 2000
/**
 * How many of the newest commits are read in any case, whatever is stored: one may be pushed long after it was made,
 * and after others.
 */
const COMMITS_ALWAYS_READ = 200

/** Reads a project's new commits. Returns nothing for one in which nothing can have happened. */
export async function syncProjectCommits(
  run: GitLabSyncRun,
  chosen: GitLabProjectRecord,
  index: number,
): Promise<ProjectReading | undefined> {
  const project = getGitLabProjectFromDb(chosen.id) ?? chosen
  if (isGitLabProjectIdle(run, project)) return undefined
  const projectPath = project.pathWithNamespace
  report(run, 'commits', `Syncing commits for ${projectPath}`, {
    projectPath,
    projectIndex: index + 1,
    projectTotal: run.selectedProjects.length,
  })
  const reading = await store(run, () => beginReading(run, project))
  const isEmpty = run.emptyProjectIds.has(project.id)
  try {
    const found = await readCommits(run, reading).catch(error => {
      // An empty project may lack even its repository, after an import that failed.
      if (!isEmpty || !failedWith(error, 404)) throw error
    })
    if (!found && !reading.since && !isEmpty)
      run.warnings.push(
        `${projectPath}: GitLab returned no commits (check token scopes: read_api, read_repository)`,
      )
    await store(run, id => endReading(id, reading))
  } catch (error) {
    if (failedWith(error, 403)) reading.commits = 'closed'
    warnOfFailure(run, projectPath, error)
  }
  return reading
}

/** Reads a project's commits from the newest on, and says whether there was any. */
async function readCommits(run: GitLabSyncRun, reading: ProjectReading): Promise<boolean> {
  const { project, since, missingParents } = reading
  const limit = since ? MAX_COMMITS_SINCE_LAST_SYNC : INITIAL_MAX_COMMITS_PER_PROJECT
  for (let page = 1; ; page += 1) {
    stopIfAsked(run)
    const commits = await listGitLabCommits(run, project, {
      perPage: COMMITS_PAGE_SIZE,
      page,
      allBranches: true,
      mayLackLines: true,
    })
    if (commits.length) await storePage(run, reading, commits)
    const read = page * COMMITS_PAGE_SIZE
    const isPast = !!since && commits.every(({ committedAt }) => committedAt < since)
    const isEnough = isPast && read >= COMMITS_ALWAYS_READ && !missingParents.size
    if (commits.length < COMMITS_PAGE_SIZE || read >= limit || isEnough) {
      noteEnd(reading, commits, isPast)
      return page > 1 || commits.length > 0
    }
  }
}

/**
 * Notes since when all commits are stored. That goes on as far back as was known before, if this reading came to where
 * the stored commits begin.
 */
function noteEnd(reading: ProjectReading, lastPage: readonly GitCommitRecord[], isPast: boolean): void {
  // Earlier versions stored commits without the time of their writing: the whole history is read again.
  if (reading.since && reading.project.commitsSince === undefined) return
  const end = lastPage.length < COMMITS_PAGE_SIZE ? '' : endOfPage(lastPage)
  const { commitsSince = end } = reading.project
  reading.commitsSince = isPast && commitsSince < end ? commitsSince : end
}

/** The time that the next page begins with: the latest of the last five, so that one wrong clock can't mislead it. */
export function endOfPage(commits: readonly GitCommitRecord[]): string {
  const times = commits.slice(-5).map(({ committedAt }) => committedAt)
  return times.sort().at(-1)!
}

async function storePage(
  run: GitLabSyncRun,
  reading: ProjectReading,
  commits: readonly GitCommitRecord[],
): Promise<void> {
  const { project, since = '', missingParents } = reading
  await store(run, connectionId => {
    const shas = commits.map(({ sha }) => sha)
    const stored = findStoredShas(project.id, shas)
    const added = commits.filter(({ sha }) => !stored.has(sha))
    const read = commits.filter(({ sha, committedAt }) => committedAt >= since || !stored.has(sha))
    run.linksCreated += storeCommits(connectionId, read, run.linking)
    run.commitsSynced += read.length
    for (const { committedAt } of added)
      if (!reading.earliestAdded || committedAt < reading.earliestAdded) reading.earliestAdded = committedAt
    if (since) {
      for (const { parentShas = [] } of added) for (const sha of parentShas) missingParents.add(sha)
      for (const sha of findStoredShas(project.id, [...missingParents])) missingParents.delete(sha)
    }
    const { latestCommittedAt } = getGitCommitSyncStatsForProject(project.id)
    updateGitLabProjectLastSyncedAt(project.id, latestCommittedAt ?? new Date().toISOString())
  })
}
