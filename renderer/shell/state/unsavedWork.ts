import { readUnsaved, type Unsaved, type UnsavedPlace } from '../../foundation/unsaved'
import type { AppState } from './appState'
import { activeWorkspaceId, readyRoot } from './derive'

/** Leaves out what was written in a workspace that has been deleted since: it is gone for good. */
export function listUnsaved(state: AppState): [key: string, unsaved: Unsaved][] {
  const workspaces = readyRoot(state)?.workspaces
  return [...readUnsaved()].filter(([, { place }]) => {
    const { workspaceId } = place ?? {}
    return !workspaceId || !workspaces || workspaces.some(({ id }) => id === workspaceId)
  })
}

/** Whether somebody looks at the very place. Brainstorms and teams have their texts there again when they are opened. */
export function isInSight(state: AppState, place: UnsavedPlace): boolean {
  const { workspaceId, ticket, brainstormId, teamSpaceId } = place
  if (workspaceId !== activeWorkspaceId(state) || brainstormId || teamSpaceId) return false
  return ticket ? state.ticketDrawerOpen && state.selectedTicketId === ticket.id : state.newTaskDialogOpen
}

export function isListed({ tickets }: AppState, { ticket }: UnsavedPlace): boolean {
  return tickets.some(({ id }) => id === ticket?.id)
}

/** A notice of what isn't saved yet. Each name in it leads to where that was written. */
export function nameUnsaved(unsaved: readonly string[]): Partial<AppState> {
  return { appNotice: { kind: 'info', text: 'Not saved yet:', unsaved } }
}

/** Takes out of that notice what is in sight or saved by now. */
export function nameNoLonger(keys: readonly string[]): (state: AppState) => Partial<AppState> {
  return ({ appNotice }) => {
    const left = appNotice?.unsaved?.filter(key => !keys.includes(key))
    if (!left || left.length === appNotice?.unsaved?.length) return {}
    return left.length > 0 ? nameUnsaved(left) : { appNotice: undefined }
  }
}

/** A notice that these tickets have gone, and with them the place for what was typed there. */
export function tellTicketsGone(ids: readonly string[]): (state: AppState) => Partial<AppState> {
  const written = [...readUnsaved()].filter(([, { place }]) => place?.ticket && ids.includes(place.ticket.id))
  const keys = new Set(written.flatMap(([, { place }]) => place?.ticket?.key ?? []))
  const text = `Jira no longer shows ${new Intl.ListFormat('en').format(keys)}.`
  const homeless = written.map(([key]) => key)
  return state => ({ appNotice: { kind: 'info', text, workspaceId: activeWorkspaceId(state), homeless } })
}
