/*
 * Connects the brainstorm sessions to the shell: it hands over the sessions, a request to open one
 * and the model chosen in the preferences. A ticket created there makes the shell refresh its
 * tickets.
 */
import { memo } from 'react'
import { BrainstormView } from '../../assistant/brainstorm/BrainstormView'
import { openRouterConnected, preferencesOf } from '../state/derive'
import type { ShellProps } from './ShellProps'

const Brainstorm = memo(BrainstormView)

export function BrainstormHost({ state, actions }: ShellProps) {
  // Tickets and projects come straight from the state, not narrowed to the active space as on the
  // board.
  return (
    <Brainstorm
      sessions={state.brainstormSessions}
      openRequest={state.brainstormOpenRequest}
      openRouterConnected={openRouterConnected(state)}
      defaultModelId={preferencesOf(state).selectedModelId}
      gitlabProjects={state.gitlabProjects}
      jiraProjects={state.projects}
      tickets={state.tickets}
      onTakeOpenRequest={actions.takeBrainstormRequest}
      onRefreshSessions={actions.refreshBrainstormSessions}
      onSessionActiveChange={actions.handleBrainstormActiveChange}
      onTicketCreated={actions.refreshTickets}
      onConnectOpenRouter={actions.connectOpenRouter}
    />
  )
}
