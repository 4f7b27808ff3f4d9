/*
 * Draws the risk radar for the active Jira space, in full or as a summary. Asking for an
 * explanation sends the question to the assistant at once.
 */
import { RiskRadarCards, type RiskRadarCardsProps } from '../../insights/radar/RiskRadarCards'
import { activeJiraSpaceId, jiraSpaceOptions, scopedSprints, scopedTickets } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function RiskRadarHost({ state, actions, mode }: ShellProps & Pick<RiskRadarCardsProps, 'mode'>) {
  const space = jiraSpaceOptions(state).find(({ value }) => value === activeJiraSpaceId(state))
  // Only the summary gets a way to open the radar, as the full one is already the tab it leads to.
  return (
    <RiskRadarCards
      mode={mode}
      scopeLabel={space?.label ?? 'Selected Jira space'}
      sprints={scopedSprints(state)}
      tickets={scopedTickets(state)}
      onExplain={question => actions.askAgent({ ...question, send: true })}
      onOpenRadar={mode === 'summary' ? () => actions.selectDashboardTab('risk') : undefined}
    />
  )
}
