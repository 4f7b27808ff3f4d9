import { inTransaction, statement } from '../database'
import { nextTurn } from '../nextTurn'
import { deleteEmbeddings } from './embeddings'

const ROWS_AT_ONCE = 50

/** Comes after every id there is. */
const LAST = '\u{10ffff}'

const BETWEEN = `
  SELECT rowid FROM embeddings WHERE entity_type = @entityType AND entity_id >= @from AND entity_id < @to LIMIT @limit`

/**
 * Deletes the vectors of tickets and pages whose connection has gone, a few at a time: they are a client's texts in
 * another form, and each takes a millisecond.
 */
export async function deleteForgottenEmbeddings(): Promise<void> {
  // Whoever calls may be in the middle of a transaction, which would wait for the first ones.
  do await nextTurn()
  while (inTransaction(deleteSome))
}

/**
 * Deletes a few of them, and answers whether there were any. A record's id begins with its connection's and a colon, so
 * the ids between those of stored connections belong to nobody.
 */
function deleteSome(): boolean {
  const starts = statement<string>(`SELECT id || ':' FROM connections ORDER BY 1`).pluck().all()
  const gaps = [...starts, LAST].map((to, index) => ({
    from: starts[index - 1]?.replace(/:$/, ';') ?? '',
    to,
  }))
  for (const entityType of ['ticket', 'doc']) {
    for (const gap of gaps) {
      const rows = statement<number>(BETWEEN)
        .pluck()
        .all({ entityType, ...gap, limit: ROWS_AT_ONCE })
      if (!rows.length) continue
      deleteEmbeddings(rows)
      return true
    }
  }
  return false
}
