import { inTransaction, statement } from './database'

interface ExternalRow {
  external_id: string
}

/** The rows of a scope that the provider no longer reports. */
export function listMissingExternalRows<Row extends ExternalRow>(
  select: string,
  reported: ReadonlySet<string>,
  ...values: unknown[]
): Row[] {
  return statement<Row>(select)
    .all(...values)
    .filter(row => !reported.has(row.external_id))
}

export function listMissingExternalIds(
  select: string,
  reported: ReadonlySet<string>,
  ...values: unknown[]
): string[] {
  return listMissingExternalRows(select, reported, ...values).map(row => row.external_id)
}

/** What a statement that marks these rows needs: a list of as many placeholders, and the time of the mark. */
export function missingExternalDeleteBatch(
  externalIds: readonly string[],
): { placeholders: string; now: string } | undefined {
  if (!externalIds.length) return undefined
  return { placeholders: externalIds.map(() => '?').join(', '), now: new Date().toISOString() }
}

/** SQLite takes 32,766 values in one statement, a few of which are the caller's own. */
const BATCH = 32_000

/** Hands a list of any length to `write` in parts that fit one statement each, all in one transaction. */
export function inBatches<Value>(values: readonly Value[], write: (batch: Value[]) => void): void {
  inTransaction(() => {
    for (let start = 0; start < values.length; start += BATCH) write(values.slice(start, start + BATCH))
  })
}
