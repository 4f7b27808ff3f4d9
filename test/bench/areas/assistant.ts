/*
 * Gives the tickets of a filled store one random vector apiece and then measures how fast the
 * nearest ones are found. The app's search is timed beside a bare query on the vector table, with
 * the same query vector for both. Two more rows show how long other work has to wait while related
 * items are looked up and while pending texts are listed. The vectors have to be stored before
 * anything is measured, since all rows rest on them.
 */
import { DEFAULT_EMBEDDING_MODEL } from '../../../main/assistant/semantic/embedEntities'
import { findRelatedForTicket } from '../../../main/assistant/semantic/findRelatedForTicket'
import { replaceEntityEmbeddings } from '../../../main/store/assistant/embeddings'
import {
  embeddingTextHash,
  listPendingEmbeddingEntities,
  readEmbeddingText,
} from '../../../main/store/assistant/embeddingTexts'
import { searchEmbeddings } from '../../../main/store/assistant/searchEmbeddings'
import { vectorToBuffer } from '../../../main/store/assistant/vectors'
import { EMBEDDING_DIM } from '../../../main/store/assistant/vectorTable'
import { inTransaction } from '../../../main/store/database'
import { Dice } from '../../atlassian/dice'
import { filledDataFolder, openStoreIn } from '../dataFolders'
import { benchSizes, JIRA } from '../fillStore'
import { compare, longestHold, median } from '../measure'
import type { Area } from '../printArea'

const ROUNDS = 25
const LIMIT = 6
const LONGEST_HOLD_MS = 50
const LONGEST_WAIT_BEHIND_RELATED_MS = 20

/** Looking for meaning among all tickets, beside the vector extension alone. */
export async function benchAssistant(): Promise<Area> {
  const database = openStoreIn(filledDataFolder())
  const dice = new Dice(1536)
  const randomVector = () => Float32Array.from({ length: EMBEDDING_DIM }, () => dice.roll() - 0.5)
  const tickets = Array.from({ length: benchSizes.tickets }, (_, index) => `${JIRA}:ticket:${index}`)
  // One transaction holds all the writes, so SQLite commits once and not again for every ticket.
  inTransaction(() => {
    for (const entityId of tickets) {
      const entity = { entityType: 'ticket', entityId } as const
      // The hash comes from the text as the store holds it now, and a ticket without a text is
      // hashed as an empty one. A hash of anything else wouldn't match the ticket's text.
      const textHash = embeddingTextHash(readEmbeddingText(entity) ?? '')
      const vectors = [randomVector()]
      replaceEntityEmbeddings({ ...entity, model: DEFAULT_EMBEDDING_MODEL, textHash, vectors })
    }
  })

  const query = randomVector()
  const nearest = database.prepare(
    'SELECT rowid, distance FROM embeddings_vec WHERE embedding MATCH ? AND k = ? ORDER BY distance',
  )
  // The app's search is asked for 6 results, while the plain query fetches 6 * 8 = 48 neighbours,
  // so the two sides don't return the same number of rows.
  const search = { connectionId: JIRA, entityTypes: ['ticket', 'doc'], limit: LIMIT } as const
  const waits: number[] = []
  // The first 25 tickets are looked up one after another. Were they started together, the wait
  // behind one lookup would include the work of others.
  for (const ticket of tickets.slice(0, ROUNDS))
    waits.push(await longestHold(() => findRelatedForTicket(ticket)))
  const count = benchSizes.tickets.toLocaleString('en')
  return {
    title: 'Assistant: finding by meaning',
    plainly: 'extension alone',
    rows: [
      {
        name: `the nearest of ${count} vectors`,
        ...(await compare(
          ROUNDS,
          () => searchEmbeddings(query, search),
          () => nearest.all(vectorToBuffer(query), LIMIT * 8),
        )),
        most: 1.2,
      },
      {
        name: 'the longest wait behind related items',
        ours: median(waits),
        most: LONGEST_WAIT_BEHIND_RELATED_MS,
      },
      {
        name: `the longest wait behind a look at ${count} texts`,
        ours: await longestHold(() => listPendingEmbeddingEntities(JIRA, DEFAULT_EMBEDDING_MODEL)),
        most: LONGEST_HOLD_MS,
      },
    ],
  }
}
