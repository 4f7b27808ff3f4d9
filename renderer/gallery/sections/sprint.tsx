/*
 * Renders the sprint contributions dashboard above a list of risk flags, all from sample data and
 * with callbacks that do nothing. The section keeps no state, so what it shows is fixed once the
 * module has loaded.
 */
import { RiskFlagRow } from '../../insights/radar/RiskFlagRow'
import { SprintContributionsDashboard } from '../../insights/sprint/contributions/SprintContributionsDashboard'
import { sampleFlags } from '../sampleFlags'
import { sampleReport } from '../sampleInsights'
import { sampleSprints, sampleTickets } from '../sampleWork'

export const title = 'Sprint report'
export const order = 202

/**
 * Built once at load, so re-renders pass the same array.
 */
const tickets = sampleTickets()
const nothing = () => {}

/**
 * The report carries a summary and an error together, to show the dashboard with both. Among the
 * flags, position picks the variant: the second is busy, and those from the third on are compact.
 */
export function Section() {
  return (
    <>
      <div className="gallery__view">
        <SprintContributionsDashboard
          sprint={sampleSprints[1]}
          tickets={tickets}
          movedOnCount={8}
          teamName="Payments"
          themeId="void"
          openRouterConnected
          report={{ summary: sampleReport, state: 'error', message: 'The model did not answer in time.' }}
          onGenerateAiSummary={nothing}
        />
      </div>
      <ul className="gallery__frame">
        {sampleFlags.map((flag, index) => (
          <RiskFlagRow
            key={flag.id}
            flag={flag}
            busy={index === 1}
            compact={index > 1}
            onDismiss={nothing}
            onExplain={nothing}
            onSnooze={nothing}
          />
        ))}
      </ul>
    </>
  )
}
