import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId } from '../state/derive'

/** Tells by a notice what failed in the shown workspace, or in another one. */
export function showFailure(
  { get, set }: AppStore,
  error: unknown,
  fallback: string,
  workspaceId = activeWorkspaceId(get()),
): void {
  set({ appNotice: { kind: 'error', text: failureText(error, fallback), workspaceId } })
}

interface Loss {
  /** Such as "The comment on QM-17 was not added." */
  loss: string
  /** Whether the screen that asked is still there to tell it. */
  isInSight: () => boolean
}

/**
 * Tells by a notice what could not be written, when the user has left the screen or the workspace that asked. It goes
 * when another try succeeds.
 */
export async function reportFailure<Result>(
  { get, set }: AppStore,
  { loss, isInSight }: Loss,
  written: Promise<Result>,
): Promise<Result> {
  const workspaceId = activeWorkspaceId(get())
  try {
    const result = await written
    const { appNotice } = get()
    if (appNotice?.workspaceId === workspaceId && appNotice?.text.startsWith(loss))
      set({ appNotice: undefined })
    return result
  } catch (error) {
    if (activeWorkspaceId(get()) !== workspaceId || !isInSight())
      set({ appNotice: { kind: 'error', text: `${loss} ${failureText(error, '')}`.trim(), workspaceId } })
    throw error
  }
}
