import type { ComponentType } from 'react'
import type { AppActions } from '../actions'
import type { AppState } from '../state/appState'

export interface ShellProps {
  state: AppState
  actions: AppActions
}

/** Turns the state and actions of the page into just what one screen takes. */
export type Host = ComponentType<ShellProps>
