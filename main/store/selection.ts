import { writeAll } from './database'

/**
 * Selects those of a connection's rows whose ids are listed, and no other of them. `update` sets the flag of one row
 * from `@selected`, `@connectionId` and `@id`.
 */
export function updateSelectedRowsInDb(
  connectionId: string,
  rows: readonly { id: string }[],
  selectedIds: readonly string[],
  update: string,
): void {
  const chosen = new Set(selectedIds)
  writeAll(
    update,
    rows.map(({ id }) => ({ id, connectionId, selected: chosen.has(id) ? 1 : 0 })),
  )
}
