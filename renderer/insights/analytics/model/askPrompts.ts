/*
 * Turns findings from the analytics panels into questions for the assistant. The functions are
 * pure: they take one finding, or the list of forecasts, and build strings from it. A question
 * carries `prompt`, the full text with raw evidence as JSON, and in most cases `shown`, the same
 * request without that evidence. Both texts are built from the same constants, so that what is
 * shown cannot drift from what is asked.
 */
import type {
  AnalyticsAnomaly,
  AnalyticsContributorLoadRow,
  AnalyticsFlowHeatmapRow,
  AnalyticsForecast,
  AnalyticsRealityGap,
} from '../../../../shared/insights/analytics'
import type { SpacePulse } from '../../../../shared/insights/insights'
import type { AssistantQuestion } from '../../../model/AssistantQuestion'

/**
 * Takes the whole list, so that one question covers the forecasts together. The list goes into the
 * prompt as JSON after a colon; the shown text ends with a full stop there.
 */
export function askAboutForecasts(forecasts: readonly AnalyticsForecast[]): AssistantQuestion {
  const question = 'Investigate this delivery forecast and call out likely risks, causes, and next actions'
  return { prompt: `${question}: ${JSON.stringify(forecasts)}`, shown: `${question}.` }
}

export function askAboutFlow(
  mode: string,
  { label, averageDays, maxDays, outlierCount, sampleTickets }: AnalyticsFlowHeatmapRow,
): AssistantQuestion {
  // The figures stand in the shared part and so appear in both texts; the sample tickets go into
  // the prompt alone.
  const finding = `Investigate this ${mode} flow bottleneck for ${label}: avg ${averageDays}d, max ${maxDays}d, ${outlierCount} outliers`
  const wish = 'Explain likely causes and next actions.'
  return {
    prompt: `${finding}, samples ${JSON.stringify(sampleTickets)}. ${wish}`,
    shown: `${finding}. ${wish}`,
  }
}

export function askAboutRealityGap({
  title,
  kind,
  projectKey,
  evidence,
}: AnalyticsRealityGap): AssistantQuestion {
  const finding = `Investigate this analytics reality gap: ${title}.`
  const wish = 'Explain likely cause and one concrete next step.'
  // A gap without a project key is described as global in scope.
  return {
    prompt: `${finding} Kind: ${kind}. Scope: ${projectKey ?? 'global'}. Evidence: ${JSON.stringify(evidence)}. ${wish}`,
    shown: `${finding} ${wish}`,
  }
}

export function askAboutAnomaly(anomaly: AnalyticsAnomaly): AssistantQuestion {
  const { title, detail, kind, severity, projectKey, actorName, evidence } = anomaly
  const finding = `Investigate this analytics anomaly: ${title}.`
  const wish = 'Explain what changed, what might happen next, and the best intervention.'
  // The scope falls back in steps: the project key, then the name of the actor, then "global".
  // AnomalyTimelinePanel uses the same order for its label, so keep the two alike.
  return {
    prompt: `${finding} Detail: ${detail}. Kind: ${kind}. Severity: ${severity}. Scope: ${projectKey ?? actorName ?? 'global'}. Evidence: ${JSON.stringify(evidence)}. ${wish}`,
    shown: `${finding} ${wish}`,
  }
}

export function askAboutLoad(row: AnalyticsContributorLoadRow): AssistantQuestion {
  const finding = `Investigate contributor load for ${row.displayName}`
  const wish = 'Explain workload, focus, stuck work, and whether any follow-up is needed.'
  // JSON.stringify leaves out properties that are undefined, so this drops the picture's address
  // from the prompt. The spread makes a copy, and the row that the panel renders keeps its avatar.
  const figures = JSON.stringify({ ...row, avatarUrl: undefined })
  return { prompt: `${finding}: ${figures}. ${wish}`, shown: `${finding}. ${wish}` }
}

export function askAboutSpace(space: SpacePulse): AssistantQuestion {
  const { name, key, completedLast7d, completedPrev7d, stuckCount, riskFlagCount } = space
  // There is no `shown` here, as the prompt is a readable sentence without JSON.
  return {
    prompt: `Give me a health check of the ${name} (${key}) space: velocity (${completedLast7d} done last 7d vs ${completedPrev7d} prior), ${stuckCount} stuck tickets, ${riskFlagCount} risk flags. Dig into the causes with the tools and call out what needs attention.`,
  }
}
