/*
 * Turns a bootstrap payload into a ready root and loaded preferences with none left unsaved; a
 * missing rail width becomes 330.
 */
import type { Bootstrap } from '../../shared/workspaces'
import type { AppState } from './appState'

const DEFAULT_AGENT_RAIL_WIDTH = 330

export function applyBootstrap(payload: Bootstrap): Partial<AppState> {
  const { preferences, connections, activeWorkspace, workspaces } = payload
  return {
    root: { status: 'ready', connections, activeWorkspace, workspaces },
    preferences,
    unsavedPreferences: [],
    agentRailWidth: preferences.agentRailWidth ?? DEFAULT_AGENT_RAIL_WIDTH,
  }
}
