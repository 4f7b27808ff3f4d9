/** What comes with an account of QuartzMill Cloud. */
const FROM_CLOUD = ['cloud', 'elevenlabs', 'deepgram', 'assemblyai']

/**
 * What can be connected here and now. The page shows nothing of any other service: its place in the rail, its row
 * in the settings and its wizard appear with its entry here. With "cloud", connections can also be taken from
 * QuartzMill Cloud.
 */
export const offeredServices: Set<string> = new Set(['jira', 'confluence', 'gitlab', 'openrouter'])

/** Whoever calls it draws the page anew. */
export function offerCloudServices(isSignedIn: boolean): void {
  for (const service of FROM_CLOUD) {
    if (isSignedIn) offeredServices.add(service)
    else offeredServices.delete(service)
  }
}
