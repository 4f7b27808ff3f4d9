import { readUnsaved, type Unsaved, type UnsavedPlace } from '../../foundation/unsaved'
import type { AppState } from './appState'
import { activeWorkspaceId, readyRoot } from './derive'

/** What was written in a workspace that was deleted went with it. */
export function listUnsaved(state: AppState): [key: string, unsaved: Unsaved][] {
  const workspaces = readyRoot(state)?.workspaces
  return [...readUnsaved()].filter(([, { place }]) => {
    const { workspaceId } = place ?? {}
    return !workspaceId || !workspaces || workspaces.some(({ id }) => id === workspaceId)
  })
}

/** Whether somebody looks at the very place. */
export function isInSight(state: AppState, { workspaceId, ticket }: UnsavedPlace): boolean {
  if (workspaceId !== activeWorkspaceId(state)) return false
  return ticket ? state.ticketDrawerOpen && state.selectedTicketId === ticket.id : state.newTaskDialogOpen
}

export function isListed({ tickets }: AppState, { ticket }: UnsavedPlace): boolean {
  return tickets.some(({ id }) => id === ticket?.id)
}

/** Each of them leads there. */
export function nameUnsaved(unsaved: readonly string[]): Partial<AppState> {
  return { appNotice: { kind: 'info', text: 'Not saved yet:', unsaved } }
}

/** For what is in sight by now. */
export function nameNoLonger(keys: readonly string[]): (state: AppState) => Partial<AppState> {
  return ({ appNotice }) => {
    const left = appNotice?.unsaved?.filter(key => !keys.includes(key))
    if (!left || left.length === appNotice?.unsaved?.length) return {}
    return left.length > 0 ? nameUnsaved(left) : { appNotice: undefined }
  }
}

/** What was typed on a ticket can't be saved there any more. */
export function tellTicketGone(unsaved: readonly Unsaved[]): Partial<AppState> {
  const keys = new Set(unsaved.flatMap(({ place }) => place?.ticket?.key ?? []))
  const text = `Jira no longer shows ${new Intl.ListFormat('en').format(keys)}.`
  const typed = unsaved.flatMap(one => one.text || []).join('\n\n')
  return { appNotice: { kind: 'info', text, typed } }
}
