import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId, readyRoot } from '../state/derive'

export function showFailure({ set }: AppStore, error: unknown, fallback: string): void {
  set({ appNotice: { kind: 'error', text: failureText(error, fallback) } })
}

interface Loss {
  /** Such as a ticket's key. */
  subject: string
  describeLoss: (subject: string) => string
  /** Whether the screen that asked is still there to tell it. */
  isInSight: () => boolean
}

/** Tells by a notice what could not be written, when the user has left the screen or the workspace that asked. */
export async function reportFailure<Result>(
  { get, set }: AppStore,
  { subject, describeLoss, isInSight }: Loss,
  written: Promise<Result>,
): Promise<Result> {
  const workspace = readyRoot(get())?.activeWorkspace
  try {
    return await written
  } catch (error) {
    const elsewhere = workspace && workspace.id !== activeWorkspaceId(get())
    const loss = describeLoss(elsewhere ? `${subject} in ${workspace.name}` : subject)
    if (elsewhere || !isInSight())
      set({ appNotice: { kind: 'error', text: `${loss} ${failureText(error, '')}`.trim() } })
    throw error
  }
}
