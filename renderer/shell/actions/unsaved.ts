/*
 * Takes the user back to a piece of unsaved writing, given its key. The place stored with it
 * decides the way: the workspace is switched first, since the other ids belong to it, and then a
 * brainstorm, a team's stand-up, the new-task dialog or a ticket is opened. The actions that do
 * the opening are passed in by the caller.
 */
import { readUnsaved } from '../../foundation/unsaved'
import type { AppStore } from '../state/appStore'
import { activeJiraSpaceId, activeWorkspaceId } from '../state/derive'
import { rereadLists } from '../state/reload'
import { isListed, nameNoLonger, tellTicketsGone } from '../state/unsavedWork'
import type { crossViewActions } from './crossView'
import type { layoutActions } from './layout'
import type { scopeActions } from './scope'
import type { ticketActions } from './tickets'
import type { workspaceActions } from './workspaces'

/**
 * Derived from the action groups themselves, so a changed signature there shows up here as a type
 * error.
 */
type Ways = Pick<ReturnType<typeof layoutActions>, 'openNewTask'> &
  Pick<ReturnType<typeof crossViewActions>, 'openBrainstorm'> &
  Pick<ReturnType<typeof scopeActions>, 'setActiveJiraSpace'> &
  Pick<ReturnType<typeof ticketActions>, 'openTicketDetail'> &
  Pick<ReturnType<typeof workspaceActions>, 'handleSelectWorkspace'>

export const unsavedActions = (
  store: AppStore,
  { openNewTask, openBrainstorm, setActiveJiraSpace, openTicketDetail, handleSelectWorkspace }: Ways,
) => ({
  /** Leads back to where something was written, in whichever workspace that is. */
  async openUnsaved(key: string) {
    const { get, set } = store
    const unsaved = readUnsaved().get(key)
    if (!unsaved?.place) return
    const { workspaceId, ticket, brainstormId, teamSpaceId } = unsaved.place
    set(nameNoLonger([key]))
    if (workspaceId && workspaceId !== activeWorkspaceId(get())) await handleSelectWorkspace(workspaceId)
    if (brainstormId) return openBrainstorm(brainstormId)
    if (teamSpaceId) {
      // Not awaited: the stand-up view opens at once while the space is still changing.
      if (teamSpaceId !== activeJiraSpaceId(get())) void setActiveJiraSpace(teamSpaceId)
      return set({ activeView: 'standup', ticketDrawerOpen: false })
    }
    // A place that names no brainstorm, team space or ticket belongs to a ticket not yet created.
    if (!ticket) return openNewTask()
    if (!isListed(get(), unsaved.place)) await rereadLists(store, ['tickets'])
    // The switch and the reread both take time, and the user may have moved to another workspace
    // meanwhile; the ticket must not open there.
    if (workspaceId !== activeWorkspaceId(get())) return
    if (isListed(get(), unsaved.place)) openTicketDetail(ticket.id)
    else set(tellTicketsGone([ticket.id]))
  },
})
