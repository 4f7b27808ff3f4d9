import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import { statement } from '../database'

/** What a record is known by in the account. */
export interface SetupEntity {
  entityType: CloudSetupChange['entityType']
  cloudWorkspaceId: string
  entityId: string
  /** The team of a team member. */
  parentId?: string
}

/** What the cloud last confirmed of a record. */
export interface SetupRevision {
  revision: number
  /** Null when the record's content isn't known, and whatever the cloud says next counts. */
  contentHash: string | null
  /** The record is deleted there. */
  deletedAt: string | null
}

/** A workspace is found by its id in the cloud alone, since each computer calls it by another id. */
function whereEntity({ entityType }: SetupEntity): string {
  const ofWorkspace = 'WHERE entity_type = @entityType AND cloud_workspace_id = @cloudWorkspaceId'
  return entityType === 'workspace'
    ? ofWorkspace
    : `${ofWorkspace} AND entity_id = @entityId AND parent_id = @parentId`
}

const valuesOf = (entity: SetupEntity) => ({ ...entity, parentId: entity.parentId ?? '' })

export function findSetupRevision(entity: SetupEntity): SetupRevision | undefined {
  return statement<SetupRevision>(`
    SELECT revision, content_hash AS contentHash, deleted_at AS deletedAt
    FROM cloud_setup_revisions ${whereEntity(entity)}`).get(valuesOf(entity))
}

const INSERT_REVISION = `
  INSERT INTO cloud_setup_revisions (entity_type, cloud_workspace_id, entity_id, parent_id, revision, content_hash,
                                     deleted_at, updated_at)
  VALUES (@entityType, @cloudWorkspaceId, @entityId, @parentId, @revision, @contentHash,
          iif(@isDeleted, @now, NULL), @now)`

export function writeSetupRevision(
  entity: SetupEntity,
  revision: number,
  contentHash: string | null,
  isDeleted = false,
): void {
  dropSetupRevision(entity)
  statement(INSERT_REVISION).run({
    ...valuesOf(entity),
    revision,
    contentHash,
    isDeleted: isDeleted ? 1 : 0,
    now: new Date().toISOString(),
  })
}

export function dropSetupRevision(entity: SetupEntity): void {
  statement(`DELETE FROM cloud_setup_revisions ${whereEntity(entity)}`).run(valuesOf(entity))
}

/** Forgets what is known of a workspace that is joined anew: everything in it counts as never seen. */
export function dropSetupRevisions(cloudWorkspaceId: string): void {
  statement('DELETE FROM cloud_setup_revisions WHERE cloud_workspace_id = ?').run(cloudWorkspaceId)
}

/** The ids of all records of one type and team that the cloud has and that have their place here. */
export function listLiveSetupEntities(group: Omit<SetupEntity, 'entityId'>): string[] {
  return statement<string>(`
    SELECT entity_id FROM cloud_setup_revisions
    WHERE entity_type = @entityType AND cloud_workspace_id = @cloudWorkspaceId AND parent_id = @parentId
      AND deleted_at IS NULL AND waits = 0`)
    .pluck()
    .all(valuesOf({ ...group, entityId: '' }))
}
