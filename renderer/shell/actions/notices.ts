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

/**
 * Tells by a notice what could not be written, when the user has left the screen or the workspace that asked. It goes
 * when another try succeeds.
 */
export async function reportFailure<Result>(
  { get, set }: AppStore,
  { subject, describeLoss, isInSight }: Loss,
  written: Promise<Result>,
): Promise<Result> {
  const workspace = readyRoot(get())?.activeWorkspace
  const loss = describeLoss(subject)
  const lossElsewhere = describeLoss(`${subject} in ${workspace?.name}`)
  try {
    const result = await written
    const { appNotice } = get()
    if ([loss, lossElsewhere].some(told => appNotice?.text.startsWith(told))) set({ appNotice: undefined })
    return result
  } catch (error) {
    const elsewhere = workspace && workspace.id !== activeWorkspaceId(get())
    const told = elsewhere ? lossElsewhere : loss
    if (elsewhere || !isInSight())
      set({ appNotice: { kind: 'error', text: `${told} ${failureText(error, '')}`.trim() } })
    throw error
  }
}
