/*
 * Shows the tickets and sprints in scope as a backlog, with the report on a sprint beside them. A
 * new order of tickets goes back to the state under the id of the workspace it was made in.
 */
import { memo, useCallback } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { BacklogView } from '../../work/backlog/BacklogView'
import {
  activeWorkspaceId,
  firstSyncStep,
  jiraConnected,
  scopedSprints,
  scopedTickets,
} from '../state/derive'
import type { ShellProps } from './ShellProps'
import { useSprintReport } from './useSprintReport'

const Backlog = memo(BacklogView)

export function BacklogHost({ state, actions }: ShellProps) {
  const workspaceId = activeWorkspaceId(state)
  // The workspace id is fixed when the list is drawn, so a late reordering names the workspace it
  // came from. `useCallback` keeps the function the same between draws, which `memo` needs to skip
  // any.
  const replaceTickets = useCallback(
    (tickets: Ticket[]) => actions.replaceTickets(workspaceId, tickets),
    [actions, workspaceId],
  )
  return (
    <Backlog
      tickets={scopedTickets(state)}
      sprints={scopedSprints(state)}
      selectedTicketId={state.visitedTicketId}
      person={state.backlogPerson}
      onTakePerson={actions.takeBacklogPerson}
      teamMembers={state.activeTeamDetail?.members}
      jiraConnected={jiraConnected(state)}
      syncStep={firstSyncStep(state)}
      sprintReport={useSprintReport({ state, actions })}
      onReorderTickets={replaceTickets}
      onSelectTicket={actions.openTicketDetail}
    />
  )
}
