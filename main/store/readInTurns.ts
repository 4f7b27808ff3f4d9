import { statement } from './database'
import { nextTurn } from './nextTurn'

const ROWS_AT_ONCE = 1000
const LONGEST_TURN_MS = 8

/**
 * For results of any length: hands over row after row, and lets other work have its turn every few milliseconds.
 * `sql` orders by its first two columns, something that may repeat and the row id, goes on after `@last` and `@row`,
 * and stops at `@limit`. Keep little of what it hands over: a hundred thousand texts take longer to keep than to read.
 */
export async function readInTurns<Row extends [last: string, row: number, ...unknown[]]>(
  sql: string,
  values: { last: string; [name: string]: unknown },
  take: (row: Row) => void,
): Promise<void> {
  let { last } = values
  let row = 0
  let turnBegan = performance.now()
  while (true) {
    const rows = statement<Row>(sql)
      .raw()
      .all({ ...values, last, row, limit: ROWS_AT_ONCE })
    for (const read of rows) take(read)
    if (rows.length < ROWS_AT_ONCE) return
    ;[last, row] = rows.at(-1)!
    if (performance.now() - turnBegan < LONGEST_TURN_MS) continue
    await nextTurn()
    turnBegan = performance.now()
  }
}
