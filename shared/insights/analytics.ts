/*
 * Describes the analytics query, its large result, and the request that fills in missing line
 * statistics of commits. Small private schemas and field groups at the top are combined into rows
 * for people, spaces, forecasts and anomalies, and these rows are gathered in a single query
 * result. The two request definitions at the end tie each input schema to its result schema. A
 * change to a shared piece therefore reaches several parts of the result at once.
 */
import { z } from 'zod'
import { checked, request } from '../request'
import { riskFlagKindSchema } from './radar'
import { trendSchema } from './trend'

/**
 * Stricter than the z.number() used for most figures here: 2.5 and -1 are rejected.
 */
const countSchema = z.int().min(0)
const severitySchema = z.enum(['high', 'medium', 'low'])
/**
 * The values are unknown on purpose of typing: code that reads a piece of evidence must check its
 * type first.
 */
const evidenceSchema = z.record(z.string(), z.unknown())
const forecastStatusSchema = z.enum(['on_track', 'watch', 'at_risk', 'unknown'])
/**
 * A plain object, not a schema, so that it can be spread into other schemas. The rows then hold
 * these fields directly instead of under a nested key.
 */
const spaceFields = { projectId: z.string(), key: z.string(), name: z.string() }
/**
 * Only userKey and the name are sure to be there. A person may lack the Jira id, the GitLab id or
 * both, so use userKey to tell rows apart.
 */
const personFields = {
  userKey: z.string(),
  displayName: z.string(),
  jiraUserId: z.string().optional(),
  gitlabUserId: z.string().optional(),
  avatarUrl: z.string().optional(),
}

export const analyticsTimeScopeSchema = z.enum(['24h', '72h', '7d', '14d', '30d', '60d', '90d'])
export type AnalyticsTimeScope = z.output<typeof analyticsTimeScopeSchema>

/**
 * The time scope is required even when both custom bounds are given, because it is what counts if
 * one of them can't be read. The bounds are plain strings, so an unreadable one still passes this
 * schema.
 */
export const analyticsQueryInputSchema = z.object({
  timeScope: analyticsTimeScopeSchema,
  gitlabProjectId: z.string().optional(),
  jiraProjectId: z.string().optional(),
  gitlabProjectIds: z.string().array().optional(),
  jiraProjectIds: z.string().array().optional(),
  /** A day or a time. When one of the two bounds can't be read, the time scope counts. */
  customSince: z.string().optional(),
  customUntil: z.string().optional(),
  sprintId: z.string().optional(),
})
export type AnalyticsQueryInput = z.output<typeof analyticsQueryInputSchema>

/** One UTC day, "YYYY-MM-DD". Days without events are absent from a series. */
export const analyticsTrendPointSchema = z.object({ date: z.string(), value: z.number() })
export type AnalyticsTrendPoint = z.output<typeof analyticsTrendPointSchema>

export const analyticsUserRowSchema = z.object({
  ...personFields,
  value: z.number(),
  /** The days that a daily average was divided by. */
  secondaryValue: z.number().optional(),
})
export type AnalyticsUserRow = z.output<typeof analyticsUserRowSchema>

/**
 * previousIsIncomplete is either true or absent. A value of false fails to parse, so code that
 * builds a metric must leave the key out when the earlier time is complete.
 */
export const analyticsDeltaMetricSchema = z.object({
  current: z.number(),
  previous: z.number(),
  delta: z.number(),
  trend: trendSchema,
  /** Not all of the earlier time was read yet: the two can't be compared. */
  previousIsIncomplete: z.literal(true).optional(),
})
export type AnalyticsDeltaMetric = z.output<typeof analyticsDeltaMetricSchema>

/**
 * openTickets is a bare number with no earlier value beside it, while the other four figures carry
 * a comparison.
 */
export const analyticsDashboardSummarySchema = z.object({
  commits: analyticsDeltaMetricSchema,
  ticketsCompleted: analyticsDeltaMetricSchema,
  linesChanged: analyticsDeltaMetricSchema,
  activeAssignees: analyticsDeltaMetricSchema,
  openTickets: z.number(),
})

export const analyticsSpaceSummarySchema = z.object({
  ...spaceFields,
  completed: analyticsDeltaMetricSchema,
  openTickets: z.number(),
})
export type AnalyticsSpaceSummary = z.output<typeof analyticsSpaceSummarySchema>

/**
 * The sprint fields and projectedCompletion may be absent, so a reader needs a fallback for them.
 * coverageNotes must be present, as an empty array when there is nothing to note. The basis takes
 * one value: a forecast reckoned in another way needs that value added here first.
 */
export const analyticsForecastSchema = z.object({
  ...spaceFields,
  sprintId: z.string().optional(),
  sprintName: z.string().optional(),
  basis: z.literal('ticket_count'),
  elapsedPercent: z.number().optional(),
  completed: z.number(),
  remaining: z.number(),
  total: z.number(),
  recentThroughput: z.number(),
  projectedCompletion: z.number().optional(),
  status: forecastStatusSchema,
  coverageNotes: z.string().array(),
})
export type AnalyticsForecast = z.output<typeof analyticsForecastSchema>

export const analyticsFlowSampleSchema = z.object({ ticketKey: z.string(), days: z.number() })
export type AnalyticsFlowSample = z.output<typeof analyticsFlowSampleSchema>

export const analyticsFlowHeatmapRowSchema = z.object({
  label: z.string(),
  secondaryLabel: z.string().optional(),
  segments: z.number(),
  averageDays: z.number(),
  maxDays: z.number(),
  outlierCount: z.number(),
  sampleTickets: analyticsFlowSampleSchema.array(),
})
export type AnalyticsFlowHeatmapRow = z.output<typeof analyticsFlowHeatmapRowSchema>

/**
 * Each heatmap names its own mode. The result holds them in an array that promises neither an
 * order nor one of each mode, so look for the mode instead of relying on a position.
 */
export const analyticsFlowHeatmapSchema = z.object({
  mode: z.enum(['status', 'assignee', 'space']),
  coverageNotes: z.string().array(),
  rows: analyticsFlowHeatmapRowSchema.array(),
})
export type AnalyticsFlowHeatmap = z.output<typeof analyticsFlowHeatmapSchema>

/**
 * The kinds come from the risk radar, so a kind added there is accepted here too. The severity is
 * stored with the gap and isn't tied to the kind by this schema.
 */
export const analyticsRealityGapSchema = z.object({
  id: z.string(),
  kind: riskFlagKindSchema,
  severity: severitySchema,
  title: z.string(),
  targetId: z.string().optional(),
  projectId: z.string().optional(),
  projectKey: z.string().optional(),
  source: z.literal('risk_flag'),
  evidence: evidenceSchema,
  computedAt: z.string(),
})
export type AnalyticsRealityGap = z.output<typeof analyticsRealityGapSchema>

export const analyticsContributorLoadRowSchema = z.object({
  ...personFields,
  isBot: z.boolean(),
  identityResolved: z.boolean(),
  activeTickets: z.number(),
  completedTickets: z.number(),
  commits: z.number(),
  linesChanged: z.number(),
  touchedRepos: z.number(),
  touchedSpaces: z.number(),
  stuckTickets: z.number(),
  riskCount: z.number(),
  focusScore: z.number(),
})
export type AnalyticsContributorLoadRow = z.output<typeof analyticsContributorLoadRowSchema>

/**
 * Holds the comparison flat, where a space summary nests it under "completed": the current count,
 * the previous one and the trend are fields of the row, and the delta is left out.
 */
export const analyticsSpaceLeaderboardRowSchema = z.object({
  ...spaceFields,
  completed: z.number(),
  previousCompleted: z.number(),
  trend: trendSchema,
  previousIsIncomplete: z.literal(true).optional(),
  openTickets: z.number(),
  riskCount: z.number(),
  forecastStatus: forecastStatusSchema,
  topConcern: z.string().optional(),
})
export type AnalyticsSpaceLeaderboardRow = z.output<typeof analyticsSpaceLeaderboardRowSchema>

/**
 * These kinds are separate from those of risk flags: 'stuck_ticket' is valid for a reality gap but
 * fails here.
 */
export const analyticsAnomalySchema = z.object({
  id: z.string(),
  kind: z.enum(['forecast_risk', 'reality_gap', 'flow_outlier', 'load_risk']),
  severity: severitySchema,
  title: z.string(),
  detail: z.string(),
  occurredAt: z.string(),
  projectId: z.string().optional(),
  projectKey: z.string().optional(),
  actorName: z.string().optional(),
  evidence: evidenceSchema,
})
export type AnalyticsAnomaly = z.output<typeof analyticsAnomalySchema>

/**
 * The limit of 12 anomalies rejects the whole result when there are 13, so the list must be
 * shortened before it is put in. The ISO times must be in UTC with a "Z": a time with an offset
 * such as "+02:00", or a day alone, fails. daysInRange is at least 1 even for a shorter window,
 * which keeps it usable as a divisor.
 */
export const analyticsQueryResultSchema = z.object({
  since: z.iso.datetime(),
  until: z.iso.datetime(),
  daysInRange: z.number().min(1),
  /** From when on all commits are known. Only present when the window begins before that. */
  commitsKnownSince: z.iso.datetime().optional(),
  /** From when on all histories of tickets are known. Only present when the window begins before that. */
  ticketsKnownSince: z.iso.datetime().optional(),
  summary: analyticsDashboardSummarySchema,
  spaceSummaries: analyticsSpaceSummarySchema.array(),
  forecasts: analyticsForecastSchema.array(),
  flowHeatmaps: analyticsFlowHeatmapSchema.array(),
  realityGaps: analyticsRealityGapSchema.array(),
  contributorLoad: analyticsContributorLoadRowSchema.array(),
  spaceLeaderboard: analyticsSpaceLeaderboardRowSchema.array(),
  anomalies: analyticsAnomalySchema.array().max(12),
  commitsByVolume: analyticsUserRowSchema.array(),
  commitsDailyAverage: analyticsUserRowSchema.array(),
  linesTotal: analyticsUserRowSchema.array(),
  linesDailyAverage: analyticsUserRowSchema.array(),
  ticketsAssigned: analyticsUserRowSchema.array(),
  ticketsCompleted: analyticsUserRowSchema.array(),
  commitsMissingLineStats: countSchema,
  commitsPerDay: analyticsTrendPointSchema.array(),
  ticketsCompletedPerDay: analyticsTrendPointSchema.array(),
})
export type AnalyticsQueryResult = z.output<typeof analyticsQueryResultSchema>

export const analyticsBackfillCommitStatsInputSchema = z.object({ gitlabProjectId: z.string().optional() })

export const analyticsBackfillCommitStatsResultSchema = z.object({
  updated: countSchema,
  skipped: countSchema,
  failed: countSchema,
})
export type AnalyticsBackfillCommitStatsResult = z.output<typeof analyticsBackfillCommitStatsResultSchema>

/**
 * A prefault stands in for an input that is undefined as a whole, and is then parsed like any
 * other. A query without input thus becomes { timeScope: '7d' }, but a query given {} still fails
 * because timeScope is missing. The backfill without input becomes {}, which names no project.
 */
export const analyticsRequests = {
  analyticsQuery: checked(
    request(
      'analytics:query',
      'queryAnalytics',
      analyticsQueryInputSchema.prefault({ timeScope: '7d' }),
      analyticsQueryResultSchema,
    ),
  ),
  analyticsBackfillCommitStats: checked(
    request(
      'analytics:backfillCommitStats',
      'backfillAnalyticsCommitStats',
      analyticsBackfillCommitStatsInputSchema.prefault({}),
      analyticsBackfillCommitStatsResultSchema,
    ),
  ),
}
