import { expect, test } from 'vitest'
import { getDb } from './database'
import { dropDeletedWords } from './dropDeletedWords'
import { upsertTickets } from './jira/tickets'
import { openTestStore } from './testing/openTestStore'
import { sampleTicket } from './testing/sampleTickets'

test('no word of a deleted ticket stays in the index', async () => {
  openTestStore()
  for (const number of [1, 2, 3]) upsertTickets('c', [sampleTicket(number, { title: `Northgate ${number}` })])
  getDb().exec('DELETE FROM tickets')
  const holds = (word: string) =>
    getDb().prepare('SELECT 1 FROM tickets_fts_data WHERE instr(block, ?)').get(Buffer.from(word)) !==
    undefined
  expect(holds('northgat')).toBe(true)
  await dropDeletedWords()
  expect(holds('northgat')).toBe(false)
})
