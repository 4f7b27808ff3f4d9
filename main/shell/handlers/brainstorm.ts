import { brainstormRequests } from '../../../shared/brainstorm'
import { getActiveWorkspaceId } from '../../store/activeWorkspace'
import { listBrainstormSessions } from '../../store/brainstormSessions'
import { type Handlers, notBuiltYet } from '../handler'

const { brainstormSessionsList, ...later } = brainstormRequests

export const brainstormHandlers: Handlers<typeof brainstormRequests> = {
  brainstormSessionsList: () => listBrainstormSessions(getActiveWorkspaceId()),
  ...notBuiltYet(later, 'brainstorm with the assistant'),
}
