import type { z } from 'zod'
import type { AppWindow } from '../../../platform'
import type { PushedEvent } from '../../../shared/request'
import { peekActiveWorkspaceId } from '../../store/workspaces/workspaceContext'
import { pushEvent } from '../pushEvent'

/** False once the user has switched to another workspace. */
export function isShown(workspaceId: string): boolean {
  return peekActiveWorkspaceId() === workspaceId
}

/** Progress names no workspace, so the page is told none of a sync whose workspace it doesn't show. */
export function progressOf<Payload extends z.ZodType>(
  workspaceId: string,
  event: PushedEvent<string, Payload>,
  windows?: readonly AppWindow[],
): (progress: z.input<Payload>) => void {
  return progress => {
    if (isShown(workspaceId)) pushEvent(event, progress, windows)
  }
}
