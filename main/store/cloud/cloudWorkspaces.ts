/*
 * Reads and writes the cloud's side of local workspaces: which cloud workspace each is bound to,
 * at what revision, and whether it was deleted there. The reads share one select and pass their
 * rows through one conversion. Binding or storing a workspace turns its sync on and clears an
 * earlier deletion, while marking it deleted leaves the binding in place and only takes it out of
 * sync.
 */
import type { z } from 'zod'
import type { workspaceData } from '../../../shared/workspaces/workspaces'
import { getDb, statement } from '../database'
import { freeSlug, workspaceStorageSlug } from '../workspaces/workspaces'

type WorkspaceData = z.output<typeof workspaceData>

/** A local workspace with its side in the cloud. */
export interface CloudWorkspace extends WorkspaceData {
  id: string
  /** Stays after the cloud's side was deleted. */
  cloudWorkspaceId: string | null
  cloudRevision: number
  mode: 'local' | 'cloud'
  isDeletedInCloud: boolean
}

/**
 * Whatever the mode column holds besides 'cloud', null included, is read as 'local'.
 */
const SELECT_WORKSPACES = `
  SELECT id, name, slug, icon, sort_order AS sortOrder, cloud_workspace_id AS cloudWorkspaceId,
         cloud_revision AS cloudRevision, iif(cloud_sync_mode = 'cloud', 'cloud', 'local') AS mode,
         cloud_deleted_at IS NOT NULL AS isDeletedInCloud
  FROM quartzmill_workspaces`

/**
 * SQLite answers a comparison with 0 or 1, so the flag becomes a boolean here. Rows that skip this
 * step would carry a number where the type promises a boolean.
 */
const fromRow = <Row extends { isDeletedInCloud: unknown }>(row: Row) => ({
  ...row,
  isDeletedInCloud: row.isDeletedInCloud === 1,
})

export function listCloudWorkspaces(): CloudWorkspace[] {
  return statement<CloudWorkspace>(`${SELECT_WORKSPACES} ORDER BY sort_order, created_at`).all().map(fromRow)
}

/** The workspaces that take part in setup sync. */
export function listSyncedWorkspaces(): (CloudWorkspace & { cloudWorkspaceId: string })[] {
  return listCloudWorkspaces().filter(isSynced)
}

/**
 * All three conditions are needed: a deleted workspace keeps both its cloud id and its 'cloud'
 * mode, so only the deletion mark tells it from a synced one. The type guard spares callers a null
 * check on the cloud id.
 */
export function isSynced(
  workspace: CloudWorkspace,
): workspace is CloudWorkspace & { cloudWorkspaceId: string } {
  return workspace.cloudWorkspaceId !== null && workspace.mode === 'cloud' && !workspace.isDeletedInCloud
}

export function findCloudWorkspace(id: string): CloudWorkspace | undefined {
  const row = statement<CloudWorkspace>(`${SELECT_WORKSPACES} WHERE id = ?`).get(id)
  return row && fromRow(row)
}

/**
 * Also finds a workspace that was deleted in the cloud, since its binding stays.
 */
export function findBoundWorkspace(cloudWorkspaceId: string): CloudWorkspace | undefined {
  const row = statement<CloudWorkspace>(`${SELECT_WORKSPACES} WHERE cloud_workspace_id = ?`).get(
    cloudWorkspaceId,
  )
  return row && fromRow(row)
}

/**
 * A null name falls through coalesce to the present one, so binding without a name renames
 * nothing.
 */
const BIND_WORKSPACE = `
  UPDATE quartzmill_workspaces
  SET cloud_workspace_id = @cloudWorkspaceId, cloud_revision = @revision, cloud_sync_mode = 'cloud',
      cloud_deleted_at = NULL, name = coalesce(@name, name), updated_at = @now
  WHERE id = @id`

/** Binds a workspace to one of the cloud, whose name it takes if that is given. */
export function bindWorkspace(id: string, cloudWorkspaceId: string, revision: number, name?: string): void {
  const values = { id, cloudWorkspaceId, revision, name: name ?? null, now: new Date().toISOString() }
  statement(BIND_WORKSPACE).run(values)
}

export function setCloudRevision(id: string, revision: number): void {
  statement('UPDATE quartzmill_workspaces SET cloud_revision = ? WHERE id = ?').run(revision, id)
}

/** Notes that a workspace was deleted in the cloud. Here it stays, with all that is in it. */
export function markDeletedInCloud(id: string, revision: number): void {
  statement('UPDATE quartzmill_workspaces SET cloud_deleted_at = ?, cloud_revision = ? WHERE id = ?').run(
    new Date().toISOString(),
    revision,
    id,
  )
}

/**
 * On conflict the creation time stays as it was, and a deletion mark is cleared, so the workspace
 * takes part in sync again.
 */
const UPSERT_WORKSPACE = `
  INSERT INTO quartzmill_workspaces (id, name, slug, icon, sort_order, created_at, updated_at, cloud_workspace_id,
                                     cloud_revision, cloud_sync_mode)
  VALUES (@id, @name, @slug, @icon, @sortOrder, @now, @now, @cloudWorkspaceId, @revision, 'cloud')
  ON CONFLICT (id) DO UPDATE SET
    name = excluded.name, slug = excluded.slug, icon = excluded.icon, sort_order = excluded.sort_order,
    updated_at = excluded.updated_at, cloud_workspace_id = excluded.cloud_workspace_id,
    cloud_revision = excluded.cloud_revision, cloud_sync_mode = 'cloud', cloud_deleted_at = NULL`

/** Stores a workspace as the cloud has it. Its slug differs where another workspace here has that already. */
export function storeCloudWorkspace(
  id: string,
  cloudWorkspaceId: string,
  revision: number,
  data: WorkspaceData,
): void {
  const slug = freeSlug(getDb(), id, data.slug, workspaceStorageSlug(data.name, id))
  const now = new Date().toISOString()
  // The slug must follow the spread, or the cloud's own slug would overwrite the free one.
  statement(UPSERT_WORKSPACE).run({ ...data, slug, id, cloudWorkspaceId, revision, now })
}
