/*
 * Lets one process serve a Jira site and another mirror it, then lays out the figures that the
 * mirroring process reports. Nothing is timed in this process, so its own load doesn't enter the
 * figures as work of the back end.
 */
import type { MirrorFigures } from '../jobs/mirrorJira'
import { startOwnProcess } from '../ownProcess'
import type { Area } from '../printArea'

/** The first mirror of a large site, and what a sync costs from then on. */
export async function benchJira(): Promise<Area> {
  // The first message holds address, email and token, in the order in which mirrorJira takes them
  // as arguments.
  const site = await startOwnProcess<[url: string, email: string, apiToken: string]>('serveJira')
  try {
    const mirror = await startOwnProcess<MirrorFigures>('mirrorJira', ...site.first)
    await mirror.stop()
    const { tickets, runs, requests, ...figures } = mirror.first
    return {
      title: `Jira: ${tickets.toLocaleString('en')} tickets mirrored in ${runs} runs with ${requests} requests`,
      plainly: 'only reading',
      rows: [
        { name: 'the first mirror', ours: figures.mirrorMs, plain: figures.readingMs },
        { name: 'longest time that the back end was busy', ours: figures.longestBlockMs, most: 50 },
        { name: 'peak memory', ours: figures.peakMemoryMb, unit: 'MB' },
        { name: 'a sync without changes', ours: figures.nextSyncMs },
        { name: 'its requests', ours: figures.nextSyncRequests, unit: '' },
      ],
    }
  } finally {
    // Runs after a failed mirror too, so that no server process is left behind.
    await site.stop()
  }
}
