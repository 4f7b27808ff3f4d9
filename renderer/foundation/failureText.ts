/** Put around the message of every failure that crosses from the back end. */
const WRAPPER = /^Error invoking remote method '[^']*': (?:\w*Error(?:: |$))?/

/** What the back end says when somebody stopped it. A service's own words may speak of something cancelled, too. */
export function isStop(failure: string): boolean {
  return failure === 'Turn cancelled.' || failure === 'Sync cancelled.'
}

/** What went wrong, in the words the back end chose, or the fallback when it said nothing. */
export function failureText(error: unknown, fallback: string): string {
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  return message.replace(WRAPPER, '').trim() || fallback
}
