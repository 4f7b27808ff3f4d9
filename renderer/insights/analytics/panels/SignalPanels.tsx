/*
 * Shows two lists of warnings: contradictions between Jira and the code, and anomalies in time.
 * Both render their findings as AskRow with a Severity mark, and a click builds the matching
 * question from the finding of that row. They differ in order: gaps are arranged by severity here
 * and cut to a few, while anomalies appear in full and in the order in which the result holds
 * them.
 */
import { TriangleAlert } from 'lucide-react'
import type { AnalyticsAnomaly, AnalyticsQueryResult } from '../../../../shared/insights/analytics'
import { formatDate } from '../../../model/formatDate'
import { gravestFirst } from '../../gravestFirst'
import { askAboutAnomaly, askAboutRealityGap } from '../model/askPrompts'
import { severityTones } from '../model/formats'
import { AnalyticsPanel, type AskAgent, AskRow } from './AnalyticsPanel'

/**
 * Gaps beyond this number are dropped without a hint in the panel.
 */
const MOST_GAPS = 8

interface SignalPanelProps {
  result: AnalyticsQueryResult
  onAskAgent?: AskAgent
}

/** Where Jira and the code say different things. */
export function RealityGapPanel({ result: { realityGaps }, onAskAgent }: SignalPanelProps) {
  // The order matters: the gaps are sorted before the cut, so that the ones left out are the least
  // grave. Cutting first could lose a grave gap that stands ninth in the result.
  return (
    <AnalyticsPanel
      title="Reality gaps"
      subtitle="Jira/code discrepancies from active risk radar evidence."
      empty={realityGaps.length === 0 && 'No active reality gaps in this scope.'}
    >
      {gravestFirst(realityGaps, ({ severity }) => severity)
        .slice(0, MOST_GAPS)
        .map(gap => (
          <AskRow key={gap.id} question={() => askAboutRealityGap(gap)} onAskAgent={onAskAgent}>
            <Severity severity={gap.severity} />
            <span className="cut">{gap.title}</span>
            <span className="push key analytics__scope">{gap.projectKey ?? 'Global'}</span>
          </AskRow>
        ))}
    </AnalyticsPanel>
  )
}

export function AnomalyTimelinePanel({ result: { anomalies }, onAskAgent }: SignalPanelProps) {
  // The label at the end of a row is the project key, or else the actor's name, or else "Global".
  // An anomaly about a person without a project thus still says whom it concerns.
  return (
    <AnalyticsPanel
      title="Anomaly timeline"
      subtitle="Forecast, flow, workload, and reality-gap signals that deserve attention first."
      empty={anomalies.length === 0 && 'No high-signal anomalies in this scope.'}
    >
      {anomalies.map(anomaly => (
        <AskRow key={anomaly.id} question={() => askAboutAnomaly(anomaly)} onAskAgent={onAskAgent}>
          <Severity severity={anomaly.severity} />
          <span className="two-lines">
            <span className="cut">{anomaly.title}</span>
            <span className="muted small cut">{anomaly.detail}</span>
          </span>
          <span className="push muted small analytics__scope cut">
            {anomaly.projectKey ?? anomaly.actorName ?? 'Global'}
          </span>
          <span className="muted small number">{formatDate(anomaly.occurredAt)}</span>
        </AskRow>
      ))}
    </AnalyticsPanel>
  )
}

/**
 * Typed by the anomaly but used for gaps as well, so the severities of both must stay compatible.
 */
function Severity({ severity }: Pick<AnalyticsAnomaly, 'severity'>) {
  // "high" has the tone "bad" and "medium" the tone "warn"; others have none. The word itself is
  // written too, so the meaning does not rest on colour alone.
  return (
    <span className="severity" data-tone={severityTones[severity]}>
      <TriangleAlert size={14} />
      {severity}
    </span>
  )
}
