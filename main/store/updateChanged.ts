/** What each column is set to, as SQL. */
type Values = Readonly<Record<string, string>>

/** Sets the columns to what the upsert brings. */
export function asBrought(...columns: string[]): Values {
  return Object.fromEntries(columns.map(column => [column, `excluded.${column}`]))
}

/**
 * The end of an upsert that leaves a row alone if it would stay the same: most of what a sync reads is known already.
 * The stamps are written only along with other values.
 */
export function updateChanged(values: Values, stamps: Values = {}): string {
  const assignments = Object.entries({ ...stamps, ...values }).map(
    ([column, value]) => `${column} = ${value}`,
  )
  return `DO UPDATE SET ${assignments} WHERE (${Object.keys(values)}) IS NOT (${Object.values(values)})`
}
