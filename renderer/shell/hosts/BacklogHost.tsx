import { memo, useCallback } from 'react'
import type { Ticket } from '../../../shared/jiraTickets'
import { BacklogView } from '../../views/backlog/BacklogView'
import {
  activeTeam,
  activeWorkspaceId,
  firstSyncStep,
  jiraConnected,
  lastSyncedAt,
  openRouterConnected,
  preferencesOf,
  scopedSprints,
  scopedTickets,
  selectedSprint,
  sprintTickets,
} from '../state/derive'
import type { ShellProps } from './ShellProps'

const Backlog = memo(BacklogView)

export function BacklogHost({ state, actions }: ShellProps) {
  const { theme, selectedModelId } = preferencesOf(state)
  const workspaceId = activeWorkspaceId(state)
  const replaceTickets = useCallback(
    (tickets: Ticket[]) => actions.replaceTickets(workspaceId, tickets),
    [actions, workspaceId],
  )
  return (
    <Backlog
      tickets={scopedTickets(state)}
      sprintTickets={sprintTickets(state)}
      sprints={scopedSprints(state)}
      selectedSprint={selectedSprint(state)}
      selectedTicketId={state.selectedTicketId}
      teamMembers={state.activeTeamDetail?.members}
      teamName={activeTeam(state)?.name}
      themeId={theme}
      selectedModelId={selectedModelId}
      jiraConnected={jiraConnected(state)}
      syncStep={firstSyncStep(state)}
      jiraLastSyncedAt={lastSyncedAt(state, 'jira')}
      openRouterConnected={openRouterConnected(state)}
      onAskAgent={actions.handleAskAboutSprint}
      onReorderTickets={replaceTickets}
      onSelectSprint={actions.selectSprint}
      onSelectTicket={actions.openTicketDetail}
    />
  )
}
