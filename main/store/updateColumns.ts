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
  const values = Object.fromEntries(names.map(name => [name, toColumn(patch[name])]))
  statement(`UPDATE ${table} SET ${assignments}, updated_at = @now WHERE id = @id`).run({
    ...values,
    id,
    now: new Date().toISOString(),
  })
}

/** Truth values are 0 and 1, lists are JSON. */
export function toColumn(value: unknown): unknown {
  if (typeof value === 'boolean') return value ? 1 : 0
  return Array.isArray(value) ? JSON.stringify(value) : (value ?? null)
}
