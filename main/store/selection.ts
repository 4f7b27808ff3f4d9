import { writeAll } from './database'

interface Selectable {
  id: string
}

export function updateSelectedRows<Row extends Selectable>(
  rows: readonly Row[],
  selectedIds: ReadonlySet<string>,
  update: (row: Row, selected: 0 | 1) => void,
): void {
  for (const row of rows) update(row, selectedIds.has(row.id) ? 1 : 0)
}

/** `update` sets the flag of one row from `@selected`, `@connectionId` and `@id`. */
export function updateSelectedRowsInDb(
  connectionId: string,
  rows: readonly Selectable[],
  selectedIds: readonly string[],
  update: string,
): void {
  const flags: object[] = []
  updateSelectedRows(rows, new Set(selectedIds), ({ id }, selected) =>
    flags.push({ selected, connectionId, id }),
  )
  writeAll(update, flags)
}
