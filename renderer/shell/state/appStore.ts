import { createStore } from 'zustand/vanilla'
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

export function createAppStore(bridge: QuartzMillBridge, state: Partial<AppState> = {}): AppStore {
  const store = createStore<AppState>(() => ({ ...initialAppState, ...state }))
  const get = store.getState
  const set = (change: AppChange) => {
    const previous = get()
    const changes = typeof change === 'function' ? change(previous) : change
    store.setState(settleSelection({ ...previous, ...changes }, previous), true)
  }
  return {
    get,
    set,
    subscribe: store.subscribe,
    forThisWorkspace() {
      const workspaceId = activeWorkspaceId(get())
      return change => {
        const shown = activeWorkspaceId(get()) === workspaceId
        if (shown) set(change)
        return shown
      }
    },
    bridge,
  }
}
