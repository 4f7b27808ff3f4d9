/** Some 400 kbit/s: what a line at home still does when others use it too. */
const SLOWEST_BYTES_A_MS = 50

/** How long a body may take to leave, before the wait for its answer begins. */
export function uploadMs(body: string | Uint8Array = ''): number {
  return body.length / SLOWEST_BYTES_A_MS
}
