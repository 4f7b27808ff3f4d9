/*
 * Turns a bootstrap answer into the fields of a ready page, with no preference changes left
 * waiting and the initial rail width where none is stored.
 */
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { type AppState, initialAppState } from './appState'

export function applyBootstrap(payload: Bootstrap): Partial<AppState> {
  const { preferences, connections, activeWorkspace, workspaces } = payload
  return {
    root: { status: 'ready', connections, activeWorkspace, workspaces },
    preferences,
    unsavedPreferences: [],
    agentRailWidth: preferences.agentRailWidth ?? initialAppState.agentRailWidth,
  }
}
