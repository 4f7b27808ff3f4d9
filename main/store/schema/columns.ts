/*
 * Asks SQLite's own catalogue what exists, so that a migration can leave out what is already done.
 */
import type { Database } from 'better-sqlite3'

export function tableExists(database: Database, table: string): boolean {
  return !!database.prepare(`SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = ?`).get(table)
}

export function columnExists(database: Database, table: string, column: string): boolean {
  return !!database.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column)
}

/** The definition is the column's name, its type and its constraints. */
export function addColumn(database: Database, table: string, column: string, definition: string): void {
  // SQLite has no `IF NOT EXISTS` for columns; without the check, a second run would fail on the
  // duplicate name.
  if (!columnExists(database, table, column)) database.exec(`ALTER TABLE ${table} ADD COLUMN ${definition}`)
}
