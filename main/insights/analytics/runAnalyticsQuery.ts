/*
 * Runs one analytics query from the requested scope to the finished result. The scope fixes the
 * window and the projects, the earlier window is derived from it, and the ticket and commit
 * figures are then read for both. The sections build on each other: forecasts, gaps, heatmaps and
 * loads come first, and the leaderboard and anomalies are made from them. One `now` is handed
 * through, so that the sections agree on the moment they describe.
 */
import type {
  AnalyticsDeltaMetric,
  AnalyticsQueryInput,
  AnalyticsQueryResult,
  AnalyticsTrendPoint,
  AnalyticsUserRow,
} from '../../../shared/insights/analytics'
import { getHistorySince } from '../../atlassian/sync/historyCursor'
import { listSelectedProjectsFromDb } from '../../store/jira/jiraProjects'
import { nextTurn } from '../../store/nextTurn'
import { deltaMetric } from '../trend'
import { buildAnalyticsAnomalies } from './anomalies'
import { type CommitFigures, readCommitFigures } from './commitFigures'
import { buildContributorLoad } from './contributorLoad'
import { queryDeliveryForecasts } from './deliveryForecasts'
import { buildFlowHeatmaps } from './flowHeatmaps'
import { isKnown, knownSince } from './knownSince'
import { queryRealityGaps } from './realityGaps'
import { type AnalyticsWindow, countedUntil, previousScope, resolveScope } from './scope'
import { buildSpaceLeaderboard } from './spaceLeaderboard'
import { readTicketFigures, type TicketFigures } from './ticketFigures'

/**
 * Tickets, moves and commits are each read once, with turns for other work between, and every section is worked out
 * from what was read.
 */
export async function runAnalyticsQuery(
  input: AnalyticsQueryInput,
  now = new Date(),
): Promise<AnalyticsQueryResult> {
  const scope = resolveScope(input, now)
  if (!scope) return emptyResult(now)
  const previous = previousScope(scope, now)
  const { since, until, daysInRange, quartzmillWorkspaceId, jiraConnectionId, jiraProjectIds } = scope
  // Narrows the selected projects to those in the scope while keeping their full records, since
  // later sections need key and name and not just ids.
  const projects = jiraConnectionId
    ? listSelectedProjectsFromDb(jiraConnectionId).filter(({ id }) => jiraProjectIds.includes(id))
    : []

  // The reads are awaited one after the other, and `nextTurn` also separates the heavier steps
  // after them. Running everything in one go would keep other work on this thread waiting.
  const tickets = await readTicketFigures(scope, previous, now)
  await nextTurn()
  const commits = await readCommitFigures(scope, previous, now)
  await nextTurn()
  const flowHeatmaps = buildFlowHeatmaps(tickets.flow, projects)
  await nextTurn()
  const forecasts = queryDeliveryForecasts(jiraConnectionId, projects, now)
  const realityGaps = queryRealityGaps(quartzmillWorkspaceId, projects, now)
  const contributorLoad = buildContributorLoad(commits, tickets)
  // Kept per project because each space is judged by its own history, while the totals depend on
  // the latest begin of them all. One space with a short history therefore marks the ticket totals
  // as incomplete without marking the other spaces.
  const historySince = new Map(projects.map(({ id }) => [id, getHistorySince(jiraConnectionId, id)]))
  // Undefined while the history of a project is still unread. The comparisons are then marked
  // incomplete, but no `ticketsKnownSince` is given, as there is no time to name.
  const ticketsSince = knownSince([...historySince.values()])
  // A project without completions or open tickets has no entry in the maps, so it is filled with
  // zeros and stays in the list.
  const spaceSummaries = projects.map(({ id, key, name }) => {
    const completed = tickets.completedByProject.get(id)
    return {
      projectId: id,
      key,
      name,
      completed: {
        ...deltaMetric(completed?.current ?? 0, completed?.previous ?? 0),
        ...coverage(previous, historySince.get(id)),
      },
      openTickets: tickets.openByProject.get(id) ?? 0,
    }
  })
  const commitsByVolume = listContributors(commits, 'commits')
  // People whose commits changed no lines are left out here, though they remain in the list by
  // commits.
  const linesTotal = listContributors(commits, 'lines').filter(({ value }) => value !== 0)
  // The two "known since" fields appear only if their data begins after the window does; a window
  // that is fully covered carries neither.
  return {
    since,
    until,
    daysInRange,
    ...(commits.since && !isKnown(scope, commits.since) && { commitsKnownSince: commits.since }),
    ...(ticketsSince && !isKnown(scope, ticketsSince) && { ticketsKnownSince: ticketsSince }),
    summary: summarize(tickets, commits, {
      ofCommits: coverage(previous, commits.since),
      ofTickets: coverage(previous, ticketsSince),
    }),
    spaceSummaries,
    forecasts,
    flowHeatmaps,
    realityGaps,
    contributorLoad,
    spaceLeaderboard: buildSpaceLeaderboard(spaceSummaries, forecasts, realityGaps),
    anomalies: buildAnalyticsAnomalies(countedUntil(scope, now).toISOString(), {
      forecasts,
      flowHeatmaps,
      realityGaps,
      contributorLoad,
    }),
    commitsByVolume,
    commitsDailyAverage: toDailyAverage(commitsByVolume, daysInRange),
    linesTotal,
    linesDailyAverage: toDailyAverage(linesTotal, daysInRange),
    ticketsAssigned: listJiraUsers(tickets.assigned, tickets),
    ticketsCompleted: listJiraUsers(tickets.completed, tickets),
    commitsMissingLineStats: commits.missingLineStats,
    commitsPerDay: listDays(commits.perDay),
    ticketsCompletedPerDay: listDays(tickets.completedPerDay),
  }
}

/**
 * The answer when neither Jira nor GitLab is connected. It has the same shape as a full result,
 * with a window of no length but 1 day in range.
 */
function emptyResult(now: Date): AnalyticsQueryResult {
  // The same object serves four metrics, so changing one of them in place would change the others
  // too.
  const nothing = deltaMetric(0, 0)
  return {
    since: now.toISOString(),
    until: now.toISOString(),
    daysInRange: 1,
    summary: {
      commits: nothing,
      ticketsCompleted: nothing,
      linesChanged: nothing,
      activeAssignees: nothing,
      openTickets: 0,
    },
    spaceSummaries: [],
    forecasts: [],
    flowHeatmaps: [],
    realityGaps: [],
    contributorLoad: [],
    spaceLeaderboard: [],
    anomalies: [],
    commitsByVolume: [],
    commitsDailyAverage: [],
    linesTotal: [],
    linesDailyAverage: [],
    ticketsAssigned: [],
    ticketsCompleted: [],
    commitsMissingLineStats: 0,
    commitsPerDay: [],
    ticketsCompletedPerDay: [],
  }
}

type Coverage = Pick<AnalyticsDeltaMetric, 'previousIsIncomplete'>

/**
 * Marks a comparison with the earlier window as incomplete where data of that window is missing.
 *
 * @param begin from when on all is known
 */
function coverage(previous: AnalyticsWindow, begin: string | undefined): Coverage {
  return isKnown(previous, begin) ? {} : { previousIsIncomplete: true }
}

/**
 * Adds up the per-person and per-project figures instead of reading the store again, so the totals
 * match the lists they stand above. Completed tickets come from the project counts and thus leave
 * out completions without a known actor. The coverage is spread after the delta, which lets its
 * mark win.
 */
function summarize(
  tickets: TicketFigures,
  commits: CommitFigures,
  { ofCommits, ofTickets }: { ofCommits: Coverage; ofTickets: Coverage },
): AnalyticsQueryResult['summary'] {
  const { contributors, previous } = commits
  const completed = [...tickets.completedByProject.values()]
  return {
    commits: {
      ...deltaMetric(sum(contributors.map(person => person.commits)), previous.commits),
      ...ofCommits,
    },
    ticketsCompleted: {
      ...deltaMetric(
        sum(completed.map(({ current }) => current)),
        sum(completed.map(project => project.previous)),
      ),
      ...ofTickets,
    },
    linesChanged: {
      ...deltaMetric(sum(contributors.map(person => person.lines)), previous.lines),
      ...ofCommits,
    },
    activeAssignees: {
      ...deltaMetric(tickets.activeAssignees.current.size, tickets.activeAssignees.previous.size),
      ...ofTickets,
    },
    openTickets: sum([...tickets.openByProject.values()]),
  }
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0)
}

/**
 * The rest pattern leaves just the figures in `figures`, from which the wanted one is picked by
 * name. Ids that are missing are left out of the row and not set to undefined.
 */
function listContributors({ contributors }: CommitFigures, figure: 'commits' | 'lines'): AnalyticsUserRow[] {
  return highestFirst(
    contributors.map(({ userKey, displayName, jiraUserId, gitlabUserId, ...figures }) => ({
      userKey,
      displayName,
      ...(jiraUserId && { jiraUserId }),
      ...(gitlabUserId && { gitlabUserId }),
      value: figures[figure],
    })),
  )
}

/**
 * A user who isn't among the stored names still gets a row, called "Unknown", so the counts in the
 * list stay complete.
 */
function listJiraUsers(
  counts: ReadonlyMap<string, number>,
  { userNames }: TicketFigures,
): AnalyticsUserRow[] {
  return highestFirst(
    [...counts].map(([id, value]) => ({
      userKey: id,
      displayName: userNames.get(id) ?? 'Unknown',
      jiraUserId: id,
      value,
    })),
  )
}

/**
 * Sorts in place, which is fine for the callers here because they pass arrays they have just made.
 */
function highestFirst(rows: AnalyticsUserRow[]): AnalyticsUserRow[] {
  return rows.sort((a, b) => b.value - a.value)
}

/**
 * Dividing by one number keeps the order of the rows, so no new sort is needed. 14 commits in 7
 * days become a value of 2 with 7 as the secondary value. The window guarantees at least 1 day, so
 * this never divides by zero.
 */
function toDailyAverage(rows: readonly AnalyticsUserRow[], days: number): AnalyticsUserRow[] {
  return rows.map(row => ({ ...row, value: row.value / days, secondaryValue: days }))
}

/**
 * The day texts sort by time because year, month and day have fixed widths. As map keys they are
 * unique, so the comparison needs no case for equal ones. Days that are missing from the map get
 * no point.
 */
function listDays(counts: ReadonlyMap<string, number>): AnalyticsTrendPoint[] {
  return [...counts].map(([date, value]) => ({ date, value })).sort((a, b) => (a.date < b.date ? -1 : 1))
}
