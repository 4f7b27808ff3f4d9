/*
 * Shows that a removed connection's words outlast their rows in the full-text index, even across a
 * reopening, until `dropDeletedWords` has run.
 */
import { expect, test } from 'vitest'
import { removeConnectionFromDb } from './connections/connections'
import { getDb } from './database'
import { dropDeletedWords } from './dropDeletedWords'
import { upsertTickets } from './jira/tickets'
import { openTestStore, reopenTestStore } from './testing/openTestStore'
import { sampleTicket } from './testing/sampleTickets'

test("no word of a removed client's tickets stays in the index, if only after the next start", async () => {
  openTestStore()
  for (const number of [1, 2, 3]) upsertTickets('c', [sampleTicket(number, { title: `Northgate ${number}` })])
  // Without another connection's tickets, the index would be emptied at once.
  upsertTickets('other', [sampleTicket(4)])
  removeConnectionFromDb('c')
  reopenTestStore()
  // Searches the raw index blocks, which hold stems: "Northgate" is kept as "northgat". A normal
  // search couldn't show leftovers of deleted rows.
  const holds = (word: string) =>
    getDb().prepare('SELECT 1 FROM tickets_fts_data WHERE instr(block, ?)').get(Buffer.from(word)) !==
    undefined
  expect(holds('northgat')).toBe(true)
  await dropDeletedWords()
  expect(holds('northgat')).toBe(false)
  expect(getDb().prepare(`SELECT key FROM user_preferences WHERE key LIKE 'deleted%'`).all()).toEqual([])
})
