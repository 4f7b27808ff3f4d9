/*
 * Measures a GitLab mirror with the work spread over processes: one serves the site, a second
 * mirrors it, a third runs the syncs after a push. The two jobs run one after the other against
 * the same server and hand back finished figures. Only the searches are timed in this process, on
 * a filled store of its own that has nothing to do with the mirror just made.
 */
import { searchGitCommitsFromDb } from '../../../main/store/gitlab/commitQueries'
import { filledDataFolder, openStoreIn } from '../dataFolders'
import { benchSizes, GITLAB } from '../fillStore'
import type { GitLabFigures } from '../jobs/mirrorGitLab'
import type { HourAfterPush } from '../jobs/syncAfterPush'
import { median, timeOf } from '../measure'
import { startOwnProcess } from '../ownProcess'
import type { Area } from '../printArea'

/**
 * The samples differ in kind: two words, one word, a capitalised word and a fragment of two
 * characters.
 */
const SEARCHES = ['refund keyboard', 'invoice', 'Fix', '3f']

/** The first sync of twenty projects, a mirror's commits, and the search that people wait for while they type. */
export async function benchGitLab(): Promise<Area> {
  // The server's first message is its address and token, which are spread into the arguments of
  // both jobs.
  const site = await startOwnProcess<[url: string, token: string]>('serveGitLab')
  try {
    const mirror = await startOwnProcess<GitLabFigures>('mirrorGitLab', ...site.first)
    await mirror.stop()
    // The count of commits goes into the title, the other figures into the rows.
    const { commits, ...figures } = mirror.first
    const hour = await startOwnProcess<HourAfterPush>('syncAfterPush', ...site.first)
    await hour.stop()
    openStoreIn(filledDataFolder())
    const search = async (words: string) => {
      const times = []
      for (let round = 0; round < 7; round += 1)
        times.push(await timeOf(() => searchGitCommitsFromDb(GITLAB, words)))
      return median(times)
    }
    // All four searches start at once and take turns wherever one awaits. Each yields the median
    // of its own seven rounds, and the table shows the slowest of the four medians.
    const searches = await Promise.all(SEARCHES.map(search))
    return {
      title: `GitLab: ${commits.toLocaleString('en')} commits of 20 projects`,
      plainly: 'only reading',
      rows: [
        { name: 'the first sync', ours: figures.syncMs, plain: figures.readingMs },
        { name: 'longest time that the back end was busy', ours: figures.longestBlockMs, most: 50 },
        { name: '500 commits from a clone, beside git log', ours: figures.ingestMs, plain: figures.logMs },
        {
          name: `search ${benchSizes.commits.toLocaleString('en')} commits`,
          ours: Math.max(...searches),
          most: 50,
        },
        { name: 'the same for words that are nowhere', ours: await search('nothing of the kind') },
        {
          name: `written in an hour of syncs after a push, beside ${hour.first.flags.toLocaleString('en')} risk flags`,
          ours: hour.first.writtenKb,
          unit: 'kB',
        },
      ],
    }
  } finally {
    // Both jobs need the server, so it is stopped last, and also when one of them fails.
    await site.stop()
  }
}
