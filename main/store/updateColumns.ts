import { statement } from './database'

/**
 * Writes the members that the patch holds to their columns of one row, with the time of the change. A null clears its
 * column; a patch without members writes nothing.
 */
export function updateColumns<Patch extends object>(
  table: string,
  columns: Record<keyof Patch, string>,
  id: string,
  patch: Patch,
): void {
  const names = (Object.keys(columns) as (keyof Patch & string)[]).filter(name => patch[name] !== undefined)
  if (!names.length) return
  const assignments = names.map(name => `${columns[name]} = @${name}`).join(', ')
  statement(`UPDATE ${table} SET ${assignments}, updated_at = @now WHERE id = @id`).run({
    ...columnValues(columns, patch),
    id,
    now: new Date().toISOString(),
  })
}

/** The values to bind for all the columns, each under its member's name; null for a member that is absent. */
export function columnValues<Members extends object>(
  columns: Record<keyof Members, string>,
  record: Members,
): Record<string, unknown> {
  const names = Object.keys(columns) as (keyof Members)[]
  return Object.fromEntries(names.map(name => [name, toColumn(record[name])]))
}

/** Truth values are 0 and 1, lists are JSON. */
function toColumn(value: unknown): unknown {
  if (typeof value === 'boolean') return value ? 1 : 0
  return Array.isArray(value) ? JSON.stringify(value) : (value ?? null)
}
