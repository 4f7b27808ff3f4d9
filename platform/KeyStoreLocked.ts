/** What lies in the system's key store can't be had before the next start, though it may well be there. */
export class KeyStoreLocked extends Error {
  constructor(cause: unknown) {
    super("Your system's key store is locked or can't be reached. Unlock it and start QuartzMill again.", {
      cause,
    })
  }
}
