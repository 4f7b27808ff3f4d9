import { randomUUID } from 'node:crypto'
import { getDb, statement } from './database'
import { nextTurn } from './nextTurn'
import { writePreferenceRow } from './workspaces/preferenceRows'

const PAGES_AT_ONCE = 200

/** Names the last removal whose words may still be there. */
const WORDS_LEFT = 'deleted_words_left'

/** To be called with the removal of a client's texts: the application may be closed before their words are gone. */
export function noteDeletedWords(): void {
  writePreferenceRow(getDb(), WORDS_LEFT, randomUUID())
}

/**
 * Deleted texts leave their words in an index until its parts are merged, which takes too long to be done at once.
 * Does nothing when no client's texts have gone.
 */
export async function dropDeletedWords(): Promise<void> {
  const removal = statement('SELECT value FROM user_preferences WHERE key = ?').pluck().get(WORDS_LEFT)
  if (removal === undefined) return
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
  // Another removal may have come meanwhile.
  statement('DELETE FROM user_preferences WHERE key = ? AND value = ?').run(WORDS_LEFT, removal)
}
