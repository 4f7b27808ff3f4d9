/*
 * Stores workspaces and reads them back. Rows pass through `rowToWorkspace`, so callers see a
 * known icon id or none, whatever the table holds. Creating and updating both settle the slug
 * before they write, then read the row again and return what was stored. The functions take the
 * database handle as a parameter, so they also work while the database is still being opened.
 */
import { randomUUID } from 'node:crypto'
import type { Database } from 'better-sqlite3'
import { DEFAULT_WORKSPACE_ID, type WorkspaceSummary } from '../../../shared/workspaces/workspaces'
import { normalizeWorkspaceIconId } from './normalizeWorkspaceIconId'

export interface Workspace extends WorkspaceSummary {
  sortOrder: number
  createdAt: string
  updatedAt: string
}

/**
 * The column may hold null, an emoji or an unknown text, so the icon is a plain string until it is
 * normalized.
 */
type WorkspaceRow = Omit<Workspace, 'icon'> & { icon: string | null }

const SELECT_WORKSPACES = `
  SELECT id, name, slug, icon, sort_order AS sortOrder, created_at AS createdAt, updated_at AS updatedAt
  FROM quartzmill_workspaces`

export function listWorkspacesFromDb(database: Database): Workspace[] {
  const rows = database.prepare(`${SELECT_WORKSPACES} ORDER BY sort_order, name`).all()
  return (rows as WorkspaceRow[]).map(rowToWorkspace)
}

export function getWorkspaceFromDb(workspaceId: string, database: Database): Workspace | undefined {
  const row = database.prepare(`${SELECT_WORKSPACES} WHERE id = ?`).get(workspaceId)
  return row ? rowToWorkspace(row as WorkspaceRow) : undefined
}

const INSERT_DEFAULT_WORKSPACE = `
  INSERT INTO quartzmill_workspaces (id, name, slug, sort_order, created_at, updated_at)
  VALUES ('${DEFAULT_WORKSPACE_ID}', 'Default', 'default', 0, @now, @now)
  ON CONFLICT (id) DO NOTHING`

/**
 * Reads first, so the usual call writes nothing. It returns the row as stored, which may have been
 * renamed since it was inserted.
 */
export function ensureDefaultWorkspaceExists(database: Database, now = new Date().toISOString()): Workspace {
  const stored = getWorkspaceFromDb(DEFAULT_WORKSPACE_ID, database)
  if (stored) return stored
  database.prepare(INSERT_DEFAULT_WORKSPACE).run({ now })
  return getWorkspaceFromDb(DEFAULT_WORKSPACE_ID, database)!
}

/**
 * The aggregate gives exactly one row even for an empty table, where `max` is null and the order
 * becomes 0. With the orders 0 and 4 stored, the new workspace gets 5 and goes to the end.
 */
const INSERT_WORKSPACE = `
  INSERT INTO quartzmill_workspaces (id, name, slug, icon, sort_order, created_at, updated_at)
  SELECT @id, @name, @slug, @icon, coalesce(max(sort_order) + 1, 0), @now, @now FROM quartzmill_workspaces`

export function createWorkspaceInDb(
  database: Database,
  name: string,
  { icon }: { icon?: string } = {},
): Workspace {
  // Made here rather than by the database, since the slug contains its first eight characters.
  const id = randomUUID()
  database.prepare(INSERT_WORKSPACE).run({
    id,
    name: name.trim(),
    slug: freeSlug(database, id, workspaceStorageSlug(name, id)),
    icon: normalizeWorkspaceIconId(icon) ?? null,
    now: new Date().toISOString(),
  })
  return getWorkspaceFromDb(id, database)!
}

const UPDATE_WORKSPACE = `
  UPDATE quartzmill_workspaces SET name = @name, slug = @slug, icon = @icon, updated_at = @now WHERE id = @id`

/** An icon given as null is taken away; a name that is blank leaves the workspace its own. */
export function updateWorkspaceInDb(
  database: Database,
  workspaceId: string,
  patch: { name?: string; icon?: string | null },
): Workspace | undefined {
  const current = getWorkspaceFromDb(workspaceId, database)
  if (!current) return undefined
  // A blank name trims to an empty string, which is falsy, so the current name stays.
  const name = patch.name?.trim() || current.name
  // All columns are written each time, so what the patch lacks is filled from the current row. The
  // slug is kept when no name is given, so a change of icon alone doesn't alter it.
  database.prepare(UPDATE_WORKSPACE).run({
    id: workspaceId,
    name,
    slug:
      patch.name === undefined
        ? current.slug
        : freeSlug(database, workspaceId, workspaceStorageSlug(name, workspaceId)),
    icon: normalizeWorkspaceIconId(patch.icon === undefined ? current.icon : patch.icon) ?? null,
    now: new Date().toISOString(),
  })
  return getWorkspaceFromDb(workspaceId, database)
}

/** Whether the workspace takes part in the setup sync of the cloud account. */
export function isWorkspaceCloudManaged(database: Database, workspaceId: string): boolean {
  // An id without a row gives undefined here, which counts as not managed.
  const mode = database.prepare('SELECT cloud_sync_mode FROM quartzmill_workspaces WHERE id = ?')
  return mode.pluck().get(workspaceId) === 'cloud'
}

/** The workspace of the cloud account that this one is bound to. */
export function findCloudWorkspaceId(database: Database, workspaceId: string): string | undefined {
  const bound = database.prepare('SELECT cloud_workspace_id FROM quartzmill_workspaces WHERE id = ?')
  return (bound.pluck().get(workspaceId) as string | null | undefined) ?? undefined
}

export function toWorkspaceSummary({ id, name, slug, icon }: Workspace): WorkspaceSummary {
  return { id, name, slug, icon }
}

export function slugifyWorkspaceName(name: string): string {
  // Runs are already single dashes when the ends are trimmed, so one dash at either end is all
  // there can be: '  Q3 Roadmap!! ' becomes '-q3-roadmap-', then 'q3-roadmap'.
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  return slug || 'workspace'
}

/**
 * The part of the id keeps workspaces of the same name apart in most cases; `freeSlug` settles the
 * rest.
 */
export function workspaceStorageSlug(name: string, workspaceId: string): string {
  return `${slugifyWorkspaceName(name)}-${workspaceId.slice(0, 8)}`
}

/** The first of the wished slugs that no other workspace has. Those that come from elsewhere may all be taken. */
export function freeSlug(database: Database, workspaceId: string, ...wished: [string, ...string[]]): string {
  // The workspace itself is left out, so that saving it again under the same name doesn't count
  // its own slug as taken.
  const taken = database.prepare('SELECT 1 FROM quartzmill_workspaces WHERE slug = ? AND id <> ?')
  const free = wished.find(slug => !taken.get(slug, workspaceId))
  // When all are taken, the first gets eight random characters and is checked in turn, until one
  // is free. The type demands at least one wish, so `wished[0]` exists.
  return free ?? freeSlug(database, workspaceId, `${wished[0]}-${randomUUID().slice(0, 8)}`)
}

/**
 * Translates on reading only; the row keeps its old emoji until an update writes the normalized
 * id.
 */
function rowToWorkspace(row: WorkspaceRow): Workspace {
  return { ...row, icon: normalizeWorkspaceIconId(row.icon) }
}
