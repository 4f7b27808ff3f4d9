/*
 * Builds the figures of an insights page: a pulse for each space, one large analytics result and a
 * written report. Small helpers fill in the fields that rows have in common, and the rows then
 * override what makes them special. Dates are counted back from the moment the module loads, so
 * the window ends at that moment. Many totals are written out by hand and agree with each other,
 * so a change to one usually means changing its counterparts.
 */
import { DAY_MS } from '../../shared/dayMs'
import type {
  AnalyticsContributorLoadRow,
  AnalyticsDeltaMetric,
  AnalyticsFlowHeatmapRow,
  AnalyticsQueryResult,
  AnalyticsUserRow,
} from '../../shared/insights/analytics'
import type { SpacePulse } from '../../shared/insights/insights'
import { samplePeople } from './samplePeople'

/**
 * Takes fractions and 0 as well; 0 gives the present moment, in UTC.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()

/**
 * The order matters: the analytics below pick their numbers from arrays such as [27, 14, 9] by the
 * index of the space. A new space needs a value in each of them.
 */
const spaces = [
  { projectId: 'pay', key: 'PAY', name: 'Payments Core' },
  { projectId: 'risk', key: 'RISK', name: 'Fraud and Risk' },
  { projectId: 'mer', key: 'MER', name: 'Merchant Portal and everything that merchants see of it' },
]

/**
 * Derives the difference and the direction from the two values, so they cannot disagree:
 * metric(214, 176) gives 38 and 'up', metric(50, 53) gives -3 and 'down', and equal values give 0
 * and 'flat'.
 */
const metric = (current: number, previous: number): AnalyticsDeltaMetric => ({
  current,
  previous,
  delta: current - previous,
  trend: current > previous ? 'up' : current < previous ? 'down' : 'flat',
})

/**
 * One space that slows down, one that speeds up and one that stands still. The completed counts
 * 27, 14 and 9, and the risk counts 5, 1 and 0, come back in the leaderboard below.
 */
export const samplePulse: SpacePulse[] = [
  {
    ...spaces[0]!,
    completedLast7d: 27,
    completedPrev7d: 34,
    velocityTrend: 'down',
    stuckCount: 3,
    riskFlagCount: 5,
  },
  {
    ...spaces[1]!,
    completedLast7d: 14,
    completedPrev7d: 9,
    velocityTrend: 'up',
    stuckCount: 0,
    riskFlagCount: 1,
  },
  {
    ...spaces[2]!,
    completedLast7d: 9,
    completedPrev7d: 9,
    velocityTrend: 'flat',
    stuckCount: 2,
    riskFlagCount: 0,
  },
]

/**
 * The same id stands for the user key and the Jira user, which ties these rows to the people of
 * the other samples.
 */
const people = samplePeople.map(({ id, displayName }) => ({ userKey: id, displayName, jiraUserId: id }))
/**
 * Hands out the values to people in order and does not sort, so callers pass them from high to
 * low. An eighth value would go to the first of the seven people again.
 */
const ranked = (...values: number[]): AnalyticsUserRow[] =>
  values.map((value, index) => ({ ...people[index % people.length]!, value }))

/**
 * Derives plausible counts from the position: index 5 gets 2 completed tickets, 13 commits and
 * 2155 changed lines. A focus score of 8.4 rounds to 8 active tickets. The fields are spread last,
 * so even an explicit undefined wins, which is how one row loses its GitLab user.
 */
const loadOf = (
  index: number,
  focusScore: number,
  fields: Partial<AnalyticsContributorLoadRow> = {},
): AnalyticsContributorLoadRow => ({
  ...people[index]!,
  gitlabUserId: `gitlab-${index}`,
  isBot: false,
  identityResolved: true,
  activeTickets: Math.round(focusScore),
  completedTickets: 7 - index,
  commits: 48 - index * 7,
  linesChanged: 6210 - index * 811,
  touchedRepos: 2,
  touchedSpaces: 2,
  stuckTickets: 0,
  riskCount: 0,
  focusScore,
  ...fields,
})

/**
 * The sample ticket takes its days from maxDays, so the longest stay in a row always has a ticket
 * that shows it.
 */
const flow = (row: Omit<AnalyticsFlowHeatmapRow, 'segments' | 'sampleTickets'>): AnalyticsFlowHeatmapRow => ({
  ...row,
  segments: 20,
  sampleTickets: [{ ticketKey: 'PAY-1445', days: row.maxDays }],
})

/** One value a day, as many as the window has; a 0 is a day without any. */
const perDay = (...values: number[]) =>
  values
    .map((value, index) => ({ date: daysAgo(values.length - 1 - index).slice(0, 10), value }))
    .filter(({ value }) => value > 0)

/**
 * The parts add up to the summary: commits by person and by day both give 214, completed tickets
 * 50, and lines by person 18,402. Daily averages are totals divided by 7, as in 61 / 7 = 8.71.
 * Each day series has eight values, from seven days ago to today, and its zeros are dropped. The
 * forecasts show a projection below the total (34.6 of 38), one that reaches it (14 of 14) and a
 * space without a sprint. The anomaly texts quote the 'In Review' row and the first load row, so
 * change them together.
 */
export const sampleAnalytics: AnalyticsQueryResult = {
  since: daysAgo(7),
  until: daysAgo(0),
  daysInRange: 7,
  summary: {
    commits: metric(214, 176),
    ticketsCompleted: metric(50, 53),
    linesChanged: { ...metric(18_402, 16_192), previousIsIncomplete: true },
    activeAssignees: metric(12, 12),
    openTickets: 231,
  },
  spaceSummaries: spaces.map((space, index) => ({
    ...space,
    completed: metric([27, 14, 9][index]!, [34, 9, 9][index]!),
    openTickets: [148, 52, 31][index]!,
  })),
  forecasts: [
    {
      ...spaces[0]!,
      sprintId: 'sprint-42',
      sprintName: 'PAY Sprint 42',
      basis: 'ticket_count',
      completed: 23,
      remaining: 15,
      total: 38,
      recentThroughput: 14,
      projectedCompletion: 34.6,
      status: 'watch',
      coverageNotes: [],
    },
    {
      ...spaces[1]!,
      sprintId: 'sprint-7',
      sprintName: 'Chargeback rules, part two',
      basis: 'ticket_count',
      completed: 9,
      remaining: 5,
      total: 14,
      recentThroughput: 9,
      projectedCompletion: 14,
      status: 'on_track',
      coverageNotes: [],
    },
    {
      ...spaces[2]!,
      basis: 'ticket_count',
      completed: 0,
      remaining: 0,
      total: 0,
      recentThroughput: 9,
      status: 'unknown',
      coverageNotes: ['No active sprint.'],
    },
  ],
  flowHeatmaps: [
    {
      mode: 'status',
      coverageNotes: [],
      rows: [
        flow({
          label: 'In Review',
          secondaryLabel: 'in progress',
          averageDays: 2.6,
          maxDays: 11,
          outlierCount: 9,
        }),
        flow({
          label: 'Ready for QA',
          secondaryLabel: 'in progress',
          averageDays: 1.9,
          maxDays: 6,
          outlierCount: 4,
        }),
        flow({
          label: 'In Progress',
          secondaryLabel: 'in progress',
          averageDays: 1.7,
          maxDays: 5,
          outlierCount: 2,
        }),
        flow({
          label: 'Waiting for the bank',
          secondaryLabel: 'other',
          averageDays: 4.2,
          maxDays: 9,
          outlierCount: 1,
        }),
        flow({ label: 'To Do', secondaryLabel: 'todo', averageDays: 8.3, maxDays: 14, outlierCount: 0 }),
      ],
    },
    {
      mode: 'assignee',
      coverageNotes: [],
      rows: people
        .slice(0, 4)
        .map(({ displayName }, index) =>
          flow({ label: displayName, averageDays: 3.1, maxDays: 9 - index, outlierCount: 2 }),
        ),
    },
    { mode: 'space', coverageNotes: ['Only tickets that moved in the window count.'], rows: [] },
  ],
  realityGaps: (
    [
      ['done_no_code', 'high', 'PAY-1452 marked Done with no linked code'],
      ['code_no_movement', 'medium', 'PAY-1471 has 4 recent commits but no status movement in 14d'],
      ['done_no_code', 'low', 'PAY-1439 marked Done with no linked code'],
    ] as const
  ).map(([kind, severity, title], index) => ({
    id: `gap-${index}`,
    kind,
    severity,
    title,
    projectId: 'pay',
    projectKey: 'PAY',
    source: 'risk_flag',
    evidence: {},
    computedAt: daysAgo(0),
  })),
  anomalies: [
    {
      id: 'forecast',
      kind: 'forecast_risk',
      severity: 'medium',
      title: 'PAY delivery needs watching',
      detail: 'Projected 34.6 of 38 tickets by sprint end.',
      occurredAt: daysAgo(0),
      projectKey: 'PAY',
      evidence: {},
    },
    {
      id: 'flow',
      kind: 'flow_outlier',
      severity: 'high',
      title: 'In Review is slowing flow',
      detail: '9 outliers, 2.6d average dwell, 11d max.',
      occurredAt: daysAgo(1),
      projectKey: 'PAY',
      evidence: {},
    },
    {
      id: 'load',
      kind: 'load_risk',
      severity: 'medium',
      title: 'Ines Carvalho may be overloaded',
      detail: '8.4 load score with 3 stuck tickets across 2 spaces and 2 repos.',
      occurredAt: daysAgo(2),
      actorName: 'Ines Carvalho',
      evidence: {},
    },
  ],
  contributorLoad: [
    loadOf(0, 8.4, { stuckTickets: 3 }),
    loadOf(1, 7.1, { stuckTickets: 1 }),
    loadOf(3, 5.2, { identityResolved: false, gitlabUserId: undefined }),
    loadOf(5, 4.9),
    loadOf(2, 2.2, { userKey: 'bot', displayName: 'renovate-bot', isBot: true, identityResolved: false }),
  ],
  spaceLeaderboard: spaces.map((space, index) => ({
    ...space,
    completed: [27, 14, 9][index]!,
    previousCompleted: [34, 9, 9][index]!,
    trend: (['down', 'up', 'flat'] as const)[index]!,
    openTickets: [148, 52, 31][index]!,
    riskCount: [5, 1, 0][index]!,
    forecastStatus: (['watch', 'on_track', 'unknown'] as const)[index]!,
    topConcern: ['In Review is slowing flow: 9 outliers, 2.6d average dwell', undefined, undefined][index],
  })),
  commitsByVolume: ranked(61, 48, 39, 30, 21, 9, 6),
  commitsDailyAverage: ranked(8.71, 6.86, 5.57, 4.29, 3, 1.29, 0.86),
  linesTotal: ranked(6210, 4093, 2884, 2110, 1720, 905, 480),
  linesDailyAverage: ranked(887.1, 584.7, 412, 301.4, 245.7, 129.3, 68.6),
  ticketsAssigned: ranked(14, 12, 9, 9, 7, 4, 2),
  ticketsCompleted: ranked(11, 9, 8, 8, 7, 5, 2),
  commitsMissingLineStats: 1284,
  commitsPerDay: perDay(31, 43, 38, 0, 4, 52, 46, 0),
  ticketsCompletedPerDay: perDay(9, 12, 8, 0, 0, 13, 8, 0),
}

/**
 * Markdown with headings, bold text, a bulleted and a numbered list. The lines start at the margin
 * because any indentation would become part of the text.
 */
export const sampleReport = `## Summary

**PAY Sprint 42** has finished 5 of 14 tickets at 62% of its time. The refund fix is the one that customers wait for.

## Shipped

- PAY-1473 Remove the legacy card form from the hosted checkout (Priya Raghunathan, !412)
- PAY-1471 Round half-even in the fee calculator

## At risk

1. **PAY-1482** has been in review for nine days.
2. PAY-1478 waits for the decision how long keys are kept.
`
