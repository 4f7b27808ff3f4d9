import { statement } from './database'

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
