/*
 * Turns the dwell times gathered in a `Flow` into three rankings of where tickets stay longest on
 * average. Each mode passes its groups through the same row builder and differs just in how a
 * group is labelled. The flow must have received its tickets and moves beforehand, since building
 * the heatmaps finishes it. One list of notes, shared by the three, says why rows may be missing.
 */
import type { AnalyticsFlowHeatmap, AnalyticsFlowHeatmapRow } from '../../../shared/insights/analytics'
import { round } from '../../../shared/insights/round'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Flow, FlowGroup } from './Flow'

const MOST_ROWS = 8
const OUTLIER_DAYS = 5
const OUTLIER_FACTOR = 1.5

/** Where tickets wait: by status, by person and by space. */
export function buildFlowHeatmaps(flow: Flow, projects: readonly Project[]): AnalyticsFlowHeatmap[] {
  // Has to come before the groups are read: both the notes and the rows look at their `days`.
  flow.finish()
  const coverageNotes = explainEmptiness(flow, projects)
  // Groups without any days are dropped here, which keeps the average in `buildRows` from dividing
  // by zero.
  const heatmap = (
    mode: AnalyticsFlowHeatmap['mode'],
    groups: ReadonlyMap<string, FlowGroup>,
    labels: (group: FlowGroup) => Pick<AnalyticsFlowHeatmapRow, 'label' | 'secondaryLabel'>,
  ) => ({
    mode,
    coverageNotes,
    rows: buildRows(
      [...groups.values()].filter(({ days }) => days.length),
      labels,
    ),
  })
  // Space groups carry the project id as their label, so it is swapped for key and name. An id
  // that isn't in the list is shown as it stands.
  const projectLabels = new Map(
    projects.map(({ id, key, name }) => [id, { label: key, secondaryLabel: name }]),
  )
  return [
    heatmap('status', flow.statuses, ({ label, category }) => ({
      label,
      secondaryLabel: category,
    })),
    heatmap('assignee', flow.assignees, ({ label }) => ({ label })),
    heatmap('space', flow.spaces, ({ label }) => projectLabels.get(label) ?? { label }),
  ]
}

/**
 * Goes from the broadest cause to the narrowest and stops at the first that applies, so at most
 * one note is given.
 */
function explainEmptiness({ hasHistory, statuses }: Flow, projects: readonly Project[]): string[] {
  if (!projects.length) return ['No Jira spaces are selected for flow analysis.']
  if (!hasHistory) return ['No Jira status-change history is cached for this scope.']
  if (![...statuses.values()].some(({ days }) => days.length))
    return ['Status history exists, but no active dwell segments overlap this window.']
  return []
}

function buildRows(
  groups: readonly FlowGroup[],
  labels: (group: FlowGroup) => Pick<AnalyticsFlowHeatmapRow, 'label' | 'secondaryLabel'>,
): AnalyticsFlowHeatmapRow[] {
  return groups
    .map(group => ({ group, average: group.days.reduce((sum, days) => sum + days, 0) / group.days.length }))
    .sort((a, b) => b.average - a.average)
    .slice(0, MOST_ROWS)
    .map(({ group, average }) => {
      // The limit rises with the group's own average but never drops below 5 days: an average of 2
      // gives 5, one of 10 gives 15.
      const outlierFrom = Math.max(OUTLIER_DAYS, OUTLIER_FACTOR * average)
      return {
        ...labels(group),
        segments: group.days.length,
        averageDays: round(average, 2),
        maxDays: round(group.longest[0]!.days, 2),
        outlierCount: group.days.filter(days => days >= outlierFrom).length,
        sampleTickets: group.longest.map(({ ticketKey, days }) => ({ ticketKey, days: round(days, 2) })),
      }
    })
}
