import { statement } from './database'
import { nextTurn } from './nextTurn'

const PAGES_AT_ONCE = 200

/**
 * Deleted texts leave their words in an index until its parts are merged, which takes too long to be done at once. To
 * be called when a client's texts have gone.
 */
export async function dropDeletedWords(): Promise<void> {
  const changes = statement<number>('SELECT total_changes()').pluck()
  for (const index of ['tickets_fts', 'confluence_docs_fts', 'git_commits_fts']) {
    const merge = statement(`INSERT INTO ${index} (${index}, rank) VALUES ('merge', ?)`)
    // The first step, by its sign, takes all parts into one merge.
    for (let pages = -PAGES_AT_ONCE; ; pages = PAGES_AT_ONCE) {
      const before = changes.get()!
      merge.run(pages)
      // A step with nothing left to merge still counts as one change.
      if (changes.get()! - before < 2) break
      await nextTurn()
    }
  }
}
