/*
 * Lists where tickets dwell longest, seen by status, by assignee or by space. The result already
 * holds the heatmaps, so switching the mode picks another one without a new query. The chosen
 * heatmap feeds the rows, the scale of the meters and the text for the empty case. A click on a
 * row passes the mode and the row to askAboutFlow.
 */
import { useState } from 'react'
import type {
  AnalyticsFlowHeatmap,
  AnalyticsFlowHeatmapRow,
  AnalyticsQueryResult,
} from '../../../../shared/insights/analytics'
import { Meter } from '../../Meter'
import { ModeSwitch } from '../ModeSwitch'
import { askAboutFlow } from '../model/askPrompts'
import { formatCount, formatDecimal } from '../model/formats'
import { AnalyticsPanel, type AskAgent, AskRow } from './AnalyticsPanel'

/**
 * Taken from the heatmap type, so that the switch, the state and the lookup use the same set of
 * modes.
 */
type FlowMode = AnalyticsFlowHeatmap['mode']
const MODES: readonly { id: FlowMode; label: string }[] = [
  { id: 'status', label: 'status' },
  { id: 'assignee', label: 'assignee' },
  { id: 'space', label: 'space' },
]

interface FlowHeatmapPanelProps {
  result: AnalyticsQueryResult
  onAskAgent?: AskAgent
}

/** Where tickets wait, and how long. */
export function FlowHeatmapPanel({ result: { flowHeatmaps }, onAskAgent }: FlowHeatmapPanelProps) {
  // Held in the panel itself, so the choice outlasts a new result for as long as the panel stays
  // mounted.
  const [mode, setMode] = useState<FlowMode>('status')
  const heatmap = flowHeatmaps.find(candidate => candidate.mode === mode) ?? flowHeatmaps[0]
  // With no heatmaps at all, `heatmap` is undefined and the list is empty. The panel then shows
  // the general text, or the first coverage note if there is a heatmap without rows.
  const rows = heatmap?.rows ?? []
  // Meters compare the longest waits, while the figure beside them is the average. Maxima of 20
  // and 5 days are both measured against 20. An empty list gives -Infinity, which no meter gets to
  // see.
  const most = Math.max(...rows.map(({ maxDays }) => maxDays))
  return (
    <AnalyticsPanel
      title="Flow bottlenecks"
      subtitle="Status dwell across the selected Jira scope."
      actions={<ModeSwitch ariaLabel="Flow heatmap mode" modes={MODES} active={mode} onSelect={setMode} />}
      empty={rows.length === 0 && (heatmap?.coverageNotes[0] ?? 'No flow data in this period.')}
    >
      {rows.map((row, index) => (
        <AskRow
          // biome-ignore lint/suspicious/noArrayIndexKey: two people or statuses may share a name
          key={index}
          question={() => askAboutFlow(mode, row)}
          onAskAgent={onAskAgent}
        >
          <span className="analytics__name cut">
            {row.label}{' '}
            <span className="muted small">{mode === 'status' ? groupOf(row) : row.secondaryLabel}</span>
          </span>
          <Meter value={row.maxDays} most={most} tooltip={`longest ${formatCount(row.maxDays)}d`} />
          <span className="analytics__figure number">{formatDecimal(row.averageDays)}d avg</span>
          <span className="analytics__figure number muted">{row.outlierCount} hot</span>
        </AskRow>
      ))}
    </AnalyticsPanel>
  )
}

/** The kind of a status, such as "in progress"; nothing when the status is called the same. */
function groupOf({ label, secondaryLabel }: AnalyticsFlowHeatmapRow): string | undefined {
  // A string pattern replaces the first match alone, which is enough for a group of two words:
  // "in_progress" becomes "in progress".
  const group = secondaryLabel?.replace('_', ' ')
  // Compares without the space and with the label in lower case. The group "in progress" under the
  // label "In Progress" gives "inprogress" twice and is left out; under "In Review" it stays. A
  // row without a secondary label yields undefined as well.
  return group?.replace(' ', '') === label.toLowerCase().replace(' ', '') ? undefined : group
}
