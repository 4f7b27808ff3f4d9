/*
 * Turns figures that are already computed into a short list of things to look at. Forecasts,
 * reality gaps, the status heatmap and the load of contributors each go through their own
 * function, which drops what is harmless and grades the rest. The results are then sorted together
 * and cut to a fixed number. Nothing is read or stored here, and the inputs stay unchanged.
 */
import type {
  AnalyticsAnomaly,
  AnalyticsContributorLoadRow,
  AnalyticsFlowHeatmap,
  AnalyticsForecast,
  AnalyticsRealityGap,
} from '../../../shared/insights/analytics'
import { round } from '../../../shared/insights/round'

const MOST_ANOMALIES = 12
/**
 * Severities are words, whose alphabetical order would be wrong, so they are sorted by these
 * numbers.
 */
const WEIGHTS = { high: 3, medium: 2, low: 1 }

interface Findings {
  forecasts: readonly AnalyticsForecast[]
  flowHeatmaps: readonly AnalyticsFlowHeatmap[]
  realityGaps: readonly AnalyticsRealityGap[]
  contributorLoad: readonly AnalyticsContributorLoadRow[]
}

/** What somebody should look at, the gravest and newest first. */
export function buildAnalyticsAnomalies(
  until: string,
  { forecasts, flowHeatmaps, realityGaps, contributorLoad }: Findings,
): AnalyticsAnomaly[] {
  const all = [
    ...forecasts.flatMap(forecast => describeForecast(forecast, until)),
    ...realityGaps.map(describeGap),
    ...describeFlow(flowHeatmaps, until),
    ...describeLoad(contributorLoad, until),
  ]
  // The cut has to follow the sort, or grave findings from the later sources could be lost. Where
  // severity and time are equal, the order above remains: forecasts, gaps, flow, load.
  return all
    .sort(
      (a, b) =>
        WEIGHTS[b.severity] - WEIGHTS[a.severity] || Date.parse(b.occurredAt) - Date.parse(a.occurredAt),
    )
    .slice(0, MOST_ANOMALIES)
}

function describeForecast(forecast: AnalyticsForecast, occurredAt: string): AnalyticsAnomaly[] {
  const { projectId, key, status, completed, remaining, total, recentThroughput } = forecast
  const { projectedCompletion, coverageNotes } = forecast
  // A forecast in any other state gives an empty list, which flatMap drops.
  if (status !== 'at_risk' && status !== 'watch') return []
  const isAtRisk = status === 'at_risk'
  return [
    {
      id: `forecast:${projectId}`,
      kind: 'forecast_risk',
      severity: isAtRisk ? 'high' : 'medium',
      title: `${key} delivery ${isAtRisk ? 'at risk' : 'needs watching'}`,
      detail: `Projected ${round(projectedCompletion ?? 0, 1)} of ${total} tickets by sprint end.`,
      occurredAt,
      projectId,
      projectKey: key,
      evidence: { completed, remaining, total, recentThroughput, projectedCompletion, coverageNotes },
    },
  ]
}

/**
 * A gap keeps its own severity and the time when it was computed, while the other findings are
 * dated with the end of the window. A project's id or key that is missing is left out altogether.
 */
function describeGap(gap: AnalyticsRealityGap): AnalyticsAnomaly {
  const { id, kind, severity, title, projectId, projectKey, evidence, computedAt } = gap
  return {
    id: `gap:${id}`,
    kind: 'reality_gap',
    severity,
    title,
    detail: `${projectKey} has an active ${kind.replaceAll('_', ' ')} signal.`,
    occurredAt: computedAt,
    evidence,
    ...(projectId && { projectId }),
    ...(projectKey && { projectKey }),
  }
}

function describeFlow(heatmaps: readonly AnalyticsFlowHeatmap[], occurredAt: string): AnalyticsAnomaly[] {
  // The other heatmaps group the same stays by person and space, so using them too would report
  // one stay up to three times.
  const rows = heatmaps.find(({ mode }) => mode === 'status')?.rows ?? []
  // One outlier is enough, or a longest stay of 5 days. A longest stay of 7 days with one outlier
  // is medium; 10 days, or three outliers, make it high.
  return rows
    .filter(({ outlierCount, maxDays }) => outlierCount > 0 || maxDays >= 5)
    .map(({ label, averageDays, maxDays, outlierCount, sampleTickets }) => ({
      id: `flow:${label}`,
      kind: 'flow_outlier',
      severity: maxDays >= 10 || outlierCount >= 3 ? 'high' : 'medium',
      title: `${label} is slowing flow`,
      detail: `${outlierCount} outlier${outlierCount === 1 ? '' : 's'}, ${round(averageDays, 1)}d average dwell, ${round(maxDays, 1)}d max.`,
      occurredAt,
      evidence: { label, averageDays, maxDays, outlierCount, sampleTickets },
    }))
}

function describeLoad(rows: readonly AnalyticsContributorLoadRow[], occurredAt: string): AnalyticsAnomaly[] {
  // Load alone isn't reported: a score of 25 without stuck tickets gives nothing. A score of 14
  // with one stuck ticket is medium, and with three it is high.
  return rows
    .filter(({ isBot, focusScore, stuckTickets }) => !isBot && focusScore >= 12 && stuckTickets > 0)
    .map(row => ({
      id: `load:${row.userKey}`,
      kind: 'load_risk',
      severity: row.focusScore >= 20 || row.stuckTickets >= 3 ? 'high' : 'medium',
      title: `${row.displayName} may be overloaded`,
      detail: `${round(row.focusScore, 1)} load score with ${row.stuckTickets} stuck tickets across ${row.touchedSpaces} spaces and ${row.touchedRepos} repos.`,
      occurredAt,
      actorName: row.displayName,
      evidence: { ...row },
    }))
}
