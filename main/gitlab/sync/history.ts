import type { ConnectionSummary } from '../../../shared/connections/connections'
import { logMain, summarizeError } from '../../log'
import {
  type GitLabProjectRecord,
  getGitCommitSyncStatsForProject,
  getGitLabProjectFromDb,
  listSelectedGitLabProjectsFromDb,
  updateHistoryOfGitLabProject,
} from '../../store/gitlab/gitlabProjects'
import { countMergesOnce } from '../../store/gitlab/repeatedCommits'
import { hasToStop, stopIfAsked, store } from '../../sync/run'
import { listGitLabCommits } from '../client/commits'
import { historyBegin } from '../historyBegin'
import { persistMirrorHistory } from '../mirrors/persistMirrorCommits'
import { storeCommits } from '../storeCommits'
import { unionWithTeamProjects } from './chooseProjects'
import { type GitLabSyncRun, report } from './gitlabRun'
import { COMMITS_PAGE_SIZE, endOfPage } from './projectCommits'
import type { ProjectReading } from './projectReadings'

/** How many earlier commits one run reads from GitLab, all projects taken together. The next run goes on from there. */
const MAX_COMMITS_READ_BACK = 2000

/** Projects of which the last run got no earlier commits. The next run tries again, but isn't started for them. */
const stuck = new Set<string>()

/**
 * Lists the projects whose histories aren't read to their beginning yet, with how far back each is known: a large one
 * takes several runs. Nothing when there is none.
 */
export function missingOlderCommits({ id }: ConnectionSummary): string | undefined {
  const begin = historyBegin()
  const missing = unionWithTeamProjects(id, listSelectedGitLabProjectsFromDb(id)).filter(
    project => !stuck.has(project.id) && lacksHistory(project, begin),
  )
  return missing.map(project => `${project.id} ${readSince(project)}`).join(', ') || undefined
}

/** Where the project's mirror is, if it can be read. */
const mirrorOf = ({ mirrorStatus, mirrorPath }: GitLabProjectRecord) =>
  mirrorStatus === 'ready' ? mirrorPath : undefined

/** The time since which all of the project's commits are known, with their files where a mirror tells them. */
const readSince = (project: GitLabProjectRecord) =>
  mirrorOf(project) ? project.filesSince : project.commitsSince

function lacksHistory(project: GitLabProjectRecord, begin: string): boolean {
  const since = readSince(project)
  return (since === undefined || since > begin) && getGitCommitSyncStatsForProject(project.id).commitCount > 0
}

/**
 * Reads the projects' earlier commits, so that each period which the analytics offer can be compared with the one
 * before it. What fails is tried again by the next run, and is no failure of this one: it has all that is new.
 */
export async function readHistories(run: GitLabSyncRun, readings: readonly ProjectReading[]): Promise<void> {
  const readingOf = new Map(readings.map(reading => [reading.project.id, reading]))
  const begin = historyBegin()
  const budget = { commits: MAX_COMMITS_READ_BACK }
  for (const [index, { id }] of run.selectedProjects.entries()) {
    const project = getGitLabProjectFromDb(id)
    if (!project || !lacksHistory(project, begin)) continue
    const mirrorPath = mirrorOf(project)
    // What an earlier version stored is read again. A mirror isn't enough for that: it lacks the commits that a branch
    // had before it was rebased.
    const asksGitLab = !mirrorPath || project.commitsSince === undefined
    const reading = readingOf.get(id)
    const hasFailed = reading && reading.commits !== 'read'
    if (asksGitLab && hasFailed) stuck.add(id)
    // The first run of a project is content with its newest commits.
    const isFirst = reading && !reading.since
    if (asksGitLab && (hasFailed || isFirst || budget.commits <= 0)) continue
    const projectPath = project.pathWithNamespace
    report(run, 'commits', `Reading earlier commits of ${projectPath}`, {
      projectPath,
      projectIndex: index + 1,
      projectTotal: run.selectedProjects.length,
    })
    try {
      if (asksGitLab) await readBackwards(run, project, begin, budget)
      if (mirrorPath)
        run.commitsSynced += await persistMirrorHistory(run, {
          project,
          mirrorPath,
          linking: run.linking,
          since: begin,
        })
      await store(run, () => countMergesOnce(id, projectPath))
      stuck.delete(id)
    } catch (error) {
      if (hasToStop(run)) throw error
      stuck.add(id)
      const detail = { project: projectPath, error: summarizeError(error) }
      logMain('warn', 'gitlab.history', 'Earlier commits could not be read', detail)
    }
  }
}

/**
 * Reads a project's commits from GitLab, from the earliest that is known back to `begin`. Each page is asked for by the
 * time that the last one ended with, so that what is pushed meanwhile moves none of them.
 */
async function readBackwards(
  run: GitLabSyncRun,
  project: GitLabProjectRecord,
  begin: string,
  budget: { commits: number },
): Promise<void> {
  let until = project.commitsSince
  let page = 1
  // More commits than a page holds may have the same time. Those are read page by page, whatever is left of the budget.
  while (until === undefined || until > begin) {
    if (budget.commits <= 0 && page === 1) return
    stopIfAsked(run)
    const commits = await listGitLabCommits(run, project, {
      page,
      perPage: COMMITS_PAGE_SIZE,
      until,
      allBranches: true,
      mayLackLines: true,
    })
    const end = commits.length < COMMITS_PAGE_SIZE ? '' : endOfPage(commits)
    const hasMoved = until === undefined || end < until
    await store(run, connectionId => {
      run.linksCreated += storeCommits(connectionId, commits, run.linking)
      if (hasMoved) updateHistoryOfGitLabProject(project.id, { commitsSince: end })
    })
    run.commitsSynced += commits.length
    budget.commits -= COMMITS_PAGE_SIZE
    page = hasMoved ? 1 : page + 1
    if (hasMoved) until = end
  }
}
