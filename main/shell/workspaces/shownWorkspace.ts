import type { AppWindow } from '../../../platform'
import { peekActiveWorkspaceId } from '../../store/workspaces/workspaceContext'
import type { Tell } from '../../sync/ProviderSync'
import { pushEvent } from '../window/pushEvent'

/** False once the user has switched to another workspace. */
export function isShown(workspaceId: string): boolean {
  return peekActiveWorkspaceId() === workspaceId
}

/** Progress names no workspace, so the page is told none of what goes on for one that it doesn't show. */
export function progressOf(workspaceId: string, windows?: readonly AppWindow[]): Tell {
  return (event, progress) => {
    if (isShown(workspaceId)) pushEvent(event, progress, windows)
  }
}
