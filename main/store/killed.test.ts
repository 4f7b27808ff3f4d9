/*
 * Kills a separate Node process in the midst of its batch writes, then checks that the file it
 * leaves is sound and holds no part of a batch. The test creates the store and closes it, the
 * child writes until it is killed, and the test opens the store again to count what arrived.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { closeDb, getDb } from './database'
import { checkTestStore, openTestStore } from './testing/openTestStore'

/** Writes documents in batches of changing size, for ever; each names its batch and that batch's size. */
const WRITER = `
  import { runnerImport } from 'vite'
  const { module } = await runnerImport('./main/store/database.ts', { logLevel: 'silent' })
  const upsert = \`
    INSERT INTO confluence_docs (id, connection_id, provider_id, external_id, url, title, space_id, updated_at, version)
    VALUES (@id, 'c', 'confluence', @id, '', @title, @batch, '', @size)
    ON CONFLICT (connection_id, external_id) DO UPDATE SET
      title = excluded.title, space_id = excluded.space_id, version = excluded.version\`
  for (let batch = 1; ; batch++) {
    const size = 1 + Math.floor(Math.random() * 200)
    // Some batches replace the documents of an earlier one as a whole, most add their own.
    const first = batch % 3 ? batch * 1000 : 0
    const rows = Array.from({ length: first ? size : 200 }, (_, index) => ({
      id: String(first + index), title: 'words of batch ' + batch, batch: String(batch), size: first ? size : 200,
    }))
    module.writeAll(upsert, rows)
    if (batch === 20) process.send('writing')
  }`

test('a process killed while it writes leaves a sound file with whole batches', async () => {
  openTestStore()
  closeDb()
  const writer = spawn(process.execPath, ['--input-type=module', '--eval', WRITER], {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  })
  await once(writer, 'message')
  // A wait of up to 300 ms lets the kill strike at another point of the writing in each run.
  await setTimeout(Math.random() * 300)
  writer.kill('SIGKILL')
  await once(writer, 'exit')

  checkTestStore()
  // A batch's number is in space_id and its size in version, so a whole batch of 57 rows gives
  // stored 57 and size 57.
  const batches = getDb().prepare(
    'SELECT count(*) AS stored, version AS size FROM confluence_docs GROUP BY space_id',
  )
  const found = batches.all() as { stored: number; size: number }[]
  // Of the first 20 batches, 14 have ids of their own and stay, while every third overwrites the
  // same 200 rows.
  expect(found.length).toBeGreaterThan(10)
  expect(found.filter(({ stored, size }) => stored !== size)).toEqual([])
})
