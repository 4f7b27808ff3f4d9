import { followUnsaved, readUnsaved } from '../foundation/unsaved'
import type { AppState } from './state/appState'
import type { AppStore } from './state/appStore'
import { activeWorkspaceId, jiraConnected } from './state/derive'
import {
  isInSight,
  isListed,
  listUnsaved,
  nameNoLonger,
  nameUnsaved,
  tellTicketsGone,
} from './state/unsavedWork'

/** Nothing that isn't saved yet goes out of sight without a word: not with its ticket, and not with the window. */
export function guardUnsaved({ get, set, subscribe }: AppStore): () => void {
  const askToStay = (event: BeforeUnloadEvent) => {
    const unsaved = listUnsaved(get())
    if (unsaved.length === 0) return
    event.preventDefault()
    // Whoever stays finds a notice that names what isn't saved.
    set(nameUnsaved(unsaved.map(([key]) => key)))
  }
  window.addEventListener('beforeunload', askToStay)

  const end = subscribe((state, previous) => {
    const written = listUnsaved(state).flatMap(([key, unsaved]) =>
      unsaved.place ? { key, unsaved, place: unsaved.place } : [],
    )
    const gone = hasNewTickets(state, previous)
      ? written.filter(({ place }) => isListed(previous, place) && !isListed(state, place))
      : []
    if (gone.length > 0) return set(tellTicketsGone(gone.flatMap(({ place }) => place.ticket?.id ?? [])))
    const left = written.filter(
      ({ place, unsaved }) => isInSight(previous, place) && !isInSight(state, place) && !unsaved.isSaving,
    )
    if (left.length > 0) {
      const named = state.appNotice?.unsaved ?? []
      return set(nameUnsaved([...new Set([...named, ...left.map(({ key }) => key)])]))
    }
    const found = written.filter(({ place }) => !isInSight(previous, place) && isInSight(state, place))
    if (found.length > 0) set(nameNoLonger(found.map(({ key }) => key)))
  })
  // What is saved leaves the notice at once. It would seem to be lost again otherwise, as soon as somebody writes there.
  const endFollowing = followUnsaved(() => {
    const all = readUnsaved()
    set(nameNoLonger(get().appNotice?.unsaved?.filter(key => !all.has(key)) ?? []))
  })
  return () => {
    end()
    endFollowing()
    window.removeEventListener('beforeunload', askToStay)
  }
}

/**
 * Whether other tickets are listed than before, in the same workspace. While one opens, only some of its tickets are
 * listed, and without Jira none: no ticket has gone from Jira then.
 */
function hasNewTickets(state: AppState, previous: AppState): boolean {
  return (
    state.tickets !== previous.tickets &&
    state.workspaceSwitchState === 'idle' &&
    activeWorkspaceId(state) === activeWorkspaceId(previous) &&
    jiraConnected(state)
  )
}
