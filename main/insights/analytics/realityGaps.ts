/*
 * Turns the active risk flags of a workspace into gaps with a severity and a place. A flag's
 * project is looked up through the store, and a flag whose project isn't among the given ones is
 * dropped.
 */
import type { AnalyticsRealityGap } from '../../../shared/insights/analytics'
import { riskSeverities } from '../../../shared/insights/radar'
import type { Project } from '../../../shared/jira/jiraProjects'
import { listActiveRiskFlags, listProjectsOfFlags } from '../../store/insights/riskFlags'

/** The radar's active flags about these spaces, and those about files, which belong to no space. */
export function queryRealityGaps(
  workspaceId: string,
  projects: readonly Project[],
  now: Date,
): AnalyticsRealityGap[] {
  const flags = listActiveRiskFlags(workspaceId, now)
  const projectOf = listProjectsOfFlags(flags)
  // An empty list removes the flag, so filtering and mapping happen in one pass.
  return flags.flatMap((flag): AnalyticsRealityGap[] => {
    const { id, kind, title, targetId, evidence, computedAt } = flag
    const gap = {
      id,
      kind,
      title,
      evidence,
      computedAt,
      ...(targetId && { targetId }),
      severity: riskSeverities[kind],
      source: 'risk_flag' as const,
    }
    // Has to come before the project lookup, which would drop a flag that has no project. The gap
    // gets a label but no `projectId`, so no space counts it as its own.
    if (kind === 'churn_anomaly') return [{ ...gap, projectKey: 'Global code' }]
    const project = projects.find(known => known.id === projectOf.get(flag))
    return project ? [{ ...gap, projectId: project.id, projectKey: project.key }] : []
  })
}
