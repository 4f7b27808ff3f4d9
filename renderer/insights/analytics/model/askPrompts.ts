import type {
  AnalyticsAnomaly,
  AnalyticsContributorLoadRow,
  AnalyticsFlowHeatmapRow,
  AnalyticsForecast,
  AnalyticsRealityGap,
} from '../../../../shared/insights/analytics'
import type { SpacePulse } from '../../../../shared/insights/insights'

export function askAboutForecasts(forecasts: readonly AnalyticsForecast[]): string {
  return `Investigate this delivery forecast and call out likely risks, causes, and next actions: ${JSON.stringify(forecasts)}`
}

export function askAboutFlow(
  mode: string,
  { label, averageDays, maxDays, outlierCount, sampleTickets }: AnalyticsFlowHeatmapRow,
): string {
  return `Investigate this ${mode} flow bottleneck for ${label}: avg ${averageDays}d, max ${maxDays}d, ${outlierCount} outliers, samples ${JSON.stringify(sampleTickets)}. Explain likely causes and next actions.`
}

export function askAboutRealityGap({ title, kind, projectKey, evidence }: AnalyticsRealityGap): string {
  return `Investigate this analytics reality gap: ${title}. Kind: ${kind}. Scope: ${projectKey ?? 'global'}. Evidence: ${JSON.stringify(evidence)}. Explain likely cause and one concrete next step.`
}

export function askAboutAnomaly(anomaly: AnalyticsAnomaly): string {
  const { title, detail, kind, severity, projectKey, actorName, evidence } = anomaly
  return `Investigate this analytics anomaly: ${title}. Detail: ${detail}. Kind: ${kind}. Severity: ${severity}. Scope: ${projectKey ?? actorName ?? 'global'}. Evidence: ${JSON.stringify(evidence)}. Explain what changed, what might happen next, and the best intervention.`
}

export function askAboutLoad(row: AnalyticsContributorLoadRow): string {
  return `Investigate contributor load for ${row.displayName}: ${JSON.stringify(row)}. Explain workload, focus, stuck work, and whether any follow-up is needed.`
}

export function askAboutSpace(space: SpacePulse): string {
  const { name, key, completedLast7d, completedPrev7d, stuckCount, riskFlagCount } = space
  return `Give me a health check of the ${name} (${key}) space: velocity (${completedLast7d} done last 7d vs ${completedPrev7d} prior), ${stuckCount} stuck tickets, ${riskFlagCount} risk flags. Dig into the causes with the tools and call out what needs attention.`
}
