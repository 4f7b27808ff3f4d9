import { TURN_CANCELLED } from '../../shared/assistant/assistant'
import { SYNC_CANCELLED } from '../../shared/sync/sync'

/** Put around the message of every failure that crosses from the back end. */
const WRAPPER = /^Error invoking remote method '[^']*': (?:\w*Error(?:: |$))?/

/**
 * Whether something failed only because somebody stopped it. The whole text must agree: a service's own failure may speak
 * of something cancelled, too.
 */
export function isStop(failure: string): boolean {
  return failure === TURN_CANCELLED || failure === SYNC_CANCELLED
}

/** What went wrong, in the words the back end chose, or the fallback when it said nothing. */
export function failureText(error: unknown, fallback: string): string {
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  return message.replace(WRAPPER, '').trim() || fallback
}
