/*
 * Keeps the page's state in one closure. A change goes through `set`, which merges it into the
 * state, has `settleSelection` fit the selections to the result, and then calls the listeners with
 * the state and the one before.
 */
import type { QuartzMillBridge } from '../../../shared/contract'
import { type AppState, initialAppState } from './appState'
import { activeWorkspaceId } from './derive'
import { settleSelection } from './settleSelection'

export type AppChange = Partial<AppState> | ((state: AppState) => Partial<AppState>)

export interface AppStore {
  get: () => AppState
  set: (change: AppChange) => void
  subscribe: (listener: (state: AppState, previous: AppState) => void) => () => void
  /**
   * For answers to what is asked from now on: takes changes only while the same workspace is shown, and tells
   * whether it did.
   */
  forThisWorkspace: () => (change: AppChange) => boolean
  bridge: QuartzMillBridge
}

export function createAppStore(bridge: QuartzMillBridge, initial: Partial<AppState> = {}): AppStore {
  let state: AppState = { ...initialAppState, ...initial }
  const listeners = new Set<(state: AppState, previous: AppState) => void>()
  const get = () => state
  const set = (change: AppChange) => {
    const previous = state
    const changes = typeof change === 'function' ? change(previous) : change
    // Values are compared by identity: a new array with equal items is news, an empty change is
    // not.
    const isNews = Object.entries(changes).some(
      ([field, value]) => previous[field as keyof AppState] !== value,
    )
    if (!isNews) return
    // Assigned before the loop, so a listener that calls `get` or `set` already works on the
    // settled state.
    state = settleSelection({ ...previous, ...changes }, previous)
    for (const listener of listeners) listener(state, previous)
  }
  return {
    get,
    set,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    forThisWorkspace() {
      const workspaceId = activeWorkspaceId(get())
      return change => {
        // While no root is ready both ids are undefined, which counts as the same workspace.
        const shown = activeWorkspaceId(get()) === workspaceId
        if (shown) set(change)
        return shown
      }
    },
    bridge,
  }
}
