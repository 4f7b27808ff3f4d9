/*
 * Gives three tickets embeddings that lie close together, starts the app on that store and asks
 * for what is related to the first ticket. The answer has to be the other two, nearest first, and
 * the app's output must not mention store.vectors.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { replaceEntityEmbeddings } from '../../main/store/assistant/embeddings'
import { EMBEDDING_DIM } from '../../main/store/assistant/vectorTable'
import { closeDb, getDb } from '../../main/store/database'
import { fillStore, JIRA } from '../bench/fillStore'
import { launchApp } from '../support/launchApp'

test('what is near in meaning is looked for in a thread beside the back end', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'quartzmill-related-'))
  onTestFinished(() => rmSync(dataDir, { recursive: true, force: true, maxRetries: 5 }))
  process.env.QUARTZMILL_DATA_FOLDER = dataDir
  fillStore(getDb(), { tickets: 3, commits: 0, events: 0, docs: 0, comments: 0 })
  const ids = [0, 1, 2].map(number => `${JIRA}:ticket:${number}`)
  // The tickets have no word in common.
  getDb().exec(`UPDATE tickets SET description_md = '', title = 'Only' || external_id || external_id`)
  for (const [place, entityId] of ids.entries()) {
    // The vectors have ones in their first 10, 11 and 12 places and zeros after. Ticket 1 is
    // therefore nearer to ticket 0 than ticket 2 is, with cosines of about 0.95 and 0.91, which
    // fixes the expected order.
    const vectors = [new Float32Array(EMBEDDING_DIM).fill(1, 0, 10 + place)]
    replaceEntityEmbeddings({ entityType: 'ticket', entityId, model: '', textHash: '', vectors })
  }
  closeDb()
  const app = await launchApp({ dataDir })
  onTestFinished(app.stop)
  const related = await app.page.evaluate(id => window.quartzMill.getRelatedItemsForTicket(id), ids[0]!)
  expect(related.map(({ id }) => id)).toEqual([ids[1], ids[2]])
  expect(app.output()).not.toContain('store.vectors')
})
