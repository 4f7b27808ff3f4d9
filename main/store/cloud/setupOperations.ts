import { randomUUID } from 'node:crypto'
import { statement } from '../database'
import type { SetupEntity } from './setupRevisions'

/** A change of this desktop's that the cloud has yet to take, or that it refused. */
export interface SetupOperation extends Omit<SetupEntity, 'cloudWorkspaceId' | 'parentId'> {
  operationId: string
  parentId: string | null
  localWorkspaceId: string | null
  /** Null for a workspace that is yet to be created in the cloud. */
  cloudWorkspaceId: string | null
  action: 'upsert' | 'delete'
  expectedRevision: number
  dataJson: string | null
  contentHash: string | null
  /** An operation that was left waits until its own account is signed in again. */
  status: 'pending' | 'conflict' | 'applied' | 'superseded' | 'left'
  /** Why the cloud refused it. */
  code: string | null
  /** The cloud's revision, told with its answer. */
  currentRevision: number | null
  /** The operation's place in the order of all changes that the cloud took; not known of what earlier versions sent. */
  seq: string | null
  /** 1 where the cloud has deleted the record since. */
  deletedInCloud: number
}

/** A workspace that waits to be joined with the cloud has this code while a person has yet to decide. */
export const ADOPTION_REQUIRED = 'adoption_required'

const SELECT_OPERATIONS = `
  SELECT operation_id AS operationId, entity_type AS entityType, entity_id AS entityId, parent_id AS parentId,
         local_workspace_id AS localWorkspaceId, cloud_workspace_id AS cloudWorkspaceId, action,
         expected_revision AS expectedRevision, data_json AS dataJson, content_hash AS contentHash, status,
         last_error_code AS code, current_revision AS currentRevision, seq, deleted_in_cloud AS deletedInCloud
  FROM cloud_setup_operations`

const INSERT_OPERATION = `
  INSERT INTO cloud_setup_operations (operation_id, device_id, entity_type, entity_id, parent_id, local_workspace_id,
    cloud_workspace_id, action, expected_revision, data_json, content_hash, status, last_error_code,
    current_revision, deleted_in_cloud, created_at, updated_at)
  VALUES (@operationId, @deviceId, @entityType, @entityId, @parentId, @localWorkspaceId, @cloudWorkspaceId, @action,
    @expectedRevision, @dataJson, @contentHash, @status, @code, @currentRevision, @deletedInCloud,
    @now, @now)`

export function insertSetupOperation(
  deviceId: string,
  operation: Pick<SetupOperation, 'entityType' | 'entityId' | 'action' | 'expectedRevision'> &
    Partial<SetupOperation>,
): void {
  statement(INSERT_OPERATION).run({
    parentId: null,
    localWorkspaceId: null,
    cloudWorkspaceId: null,
    dataJson: null,
    contentHash: null,
    status: 'pending',
    code: null,
    currentRevision: null,
    deletedInCloud: 0,
    ...operation,
    operationId: randomUUID(),
    deviceId,
    now: new Date().toISOString(),
  })
}

/** In the order in which they were queued, a team before its members, even where the clock was set back in between. */
const IN_ORDER = 'ORDER BY rowid'

export function listSetupOperations(
  deviceId: string,
  status: 'pending' | 'conflict',
  limit = -1,
): SetupOperation[] {
  return statement<SetupOperation>(
    `${SELECT_OPERATIONS} WHERE device_id = ? AND status = ? ${IN_ORDER} LIMIT ?`,
  ).all(deviceId, status, limit)
}

/** The workspaces that wait to be joined with the cloud. */
export function listPendingAdoptions(deviceId: string): SetupOperation[] {
  return statement<SetupOperation>(`
    ${SELECT_OPERATIONS}
    WHERE device_id = ? AND status = 'pending' AND entity_type = 'workspace' AND data_json ->> 'adoption' IS NOT NULL
    ${IN_ORDER}`).all(deviceId)
}

/**
 * The workspaces that wait to be joined with the cloud, each after what it still had to send when it was deleted here:
 * once it is matched again, everything in it counts as never seen.
 */
export function listOperationsUpToAdoptions(deviceId: string): SetupOperation[] {
  const adoptions = listPendingAdoptions(deviceId)
  const matched = new Set(adoptions.map(({ cloudWorkspaceId }) => cloudWorkspaceId))
  const before = listSetupOperations(deviceId, 'pending').filter(
    ({ operationId, cloudWorkspaceId }) =>
      cloudWorkspaceId &&
      matched.has(cloudWorkspaceId) &&
      !adoptions.some(adoption => adoption.operationId === operationId),
  )
  return [...before, ...adoptions]
}

/** A workspace that is to be created in the cloud, and may be there already. */
export function findPendingCreation(deviceId: string, localWorkspaceId: string): SetupOperation | undefined {
  return listPendingAdoptions(deviceId).find(
    operation => operation.localWorkspaceId === localWorkspaceId && !operation.cloudWorkspaceId,
  )
}

export function findSetupConflict(deviceId: string, operationId: string): SetupOperation | undefined {
  return statement<SetupOperation>(`
    ${SELECT_OPERATIONS} WHERE device_id = ? AND operation_id = ? AND status = 'conflict'`).get(
    deviceId,
    operationId,
  )
}

const OF_ENTITY = `
  entity_type = @entityType AND cloud_workspace_id = @cloudWorkspaceId
  AND (entity_type = 'workspace' OR entity_id = @entityId) AND parent_id IS @parentId`

const valuesOf = (entity: SetupEntity) => ({ ...entity, parentId: entity.parentId ?? null })

/** The operation by which a record waits for its turn to be sent, or for a person's decision. */
export function findWaitingOperation(deviceId: string, entity: SetupEntity): SetupOperation | undefined {
  const waiting = statement<SetupOperation>(`
    ${SELECT_OPERATIONS} WHERE device_id = @deviceId AND status IN ('pending', 'conflict') AND ${OF_ENTITY}`)
  return waiting.get({ ...valuesOf(entity), deviceId })
}

const SETTLE =
  "UPDATE cloud_setup_operations SET status = 'superseded', last_error_code = NULL, updated_at = @now"
const WAITING = "status IN ('pending', 'conflict')"
const IS_QUESTION = "(status = 'conflict' OR status = 'pending' AND data_json ->> 'adoption' IS NOT NULL)"

function settle(condition: string, values: object): void {
  statement(`${SETTLE} WHERE ${condition}`).run({ ...values, now: new Date().toISOString() })
}

/** The record is as the cloud has it, so nothing is left to send or to decide. */
export function settleSetupOperations(entity: SetupEntity): void {
  settle(`${WAITING} AND ${OF_ENTITY}`, valuesOf(entity))
}

/**
 * Notes what the cloud has now of a record that was changed on both sides: whoever decides for this computer's state
 * decides over that.
 */
export function noteCloudRevision(entity: SetupEntity, revision: number, isDeleted = false): void {
  statement(`
    UPDATE cloud_setup_operations
    SET current_revision = @revision, deleted_in_cloud = @isDeleted, updated_at = @now
    WHERE ${WAITING} AND ${OF_ENTITY}`).run({
    ...valuesOf(entity),
    revision,
    isDeleted: isDeleted ? 1 : 0,
    now: new Date().toISOString(),
  })
}

export function markSetupOperation(
  { operationId }: SetupOperation,
  status: SetupOperation['status'],
  { code = null, currentRevision = null }: { code?: string | null; currentRevision?: number | null } = {},
): void {
  statement(`
    UPDATE cloud_setup_operations
    SET status = @status, last_error_code = @code, current_revision = @currentRevision, updated_at = @now
    WHERE operation_id = @operationId`).run({
    operationId,
    status,
    code,
    currentRevision,
    now: new Date().toISOString(),
  })
}

export function confirmSetupOperation(
  { operationId }: SetupOperation,
  { revision, seq }: { revision: number; seq: string },
): void {
  statement(`
    UPDATE cloud_setup_operations
    SET status = 'applied', last_error_code = NULL, current_revision = @revision, seq = @seq, updated_at = @now
    WHERE operation_id = @operationId`).run({ operationId, revision, seq, now: new Date().toISOString() })
}

const FORGOTTEN_OPERATIONS = `
  ${SELECT_OPERATIONS} AS operation
  WHERE device_id = @deviceId AND cloud_workspace_id = @cloudWorkspaceId AND status = 'applied'
    AND data_json ->> 'adoption' IS NULL
    AND NOT EXISTS (
      SELECT 1 FROM cloud_setup_revisions AS known
      WHERE known.entity_type = operation.entity_type AND known.cloud_workspace_id = operation.cloud_workspace_id
        AND (known.entity_type = 'workspace'
             OR known.entity_id = operation.entity_id AND known.parent_id = coalesce(operation.parent_id, ''))
        AND known.revision > operation.expected_revision)
  ${IN_ORDER}`

/** The operations that the cloud took, and whose records nobody here knows any more. */
export function listForgottenOperations(deviceId: string, cloudWorkspaceId: string): SetupOperation[] {
  return statement<SetupOperation>(FORGOTTEN_OPERATIONS).all({ deviceId, cloudWorkspaceId })
}

export function deleteSetupOperation({ operationId }: SetupOperation): void {
  statement('DELETE FROM cloud_setup_operations WHERE operation_id = ?').run(operationId)
}

/**
 * Settles what waits for the members of a team that is deleted, or in question: nothing is sent or asked about them.
 */
export function settleOperationsOfTeam({ cloudWorkspaceId, entityId }: SetupEntity): void {
  settle(`${WAITING} AND cloud_workspace_id = @cloudWorkspaceId AND parent_id = @entityId`, {
    cloudWorkspaceId,
    entityId,
  })
}

/** Settles what waits for a workspace that is no longer in the cloud. */
export function settleOperationsOfCloudWorkspace(cloudWorkspaceId: string): void {
  settle(`${WAITING} AND cloud_workspace_id = @cloudWorkspaceId`, { cloudWorkspaceId })
}

/**
 * Settles what waits for a workspace that the account of this device doesn't have. What changed in it is found again
 * once another account does.
 */
export function settleOperationsElsewhere(deviceId: string, cloudWorkspaceId: string): void {
  const ofWorkspace = 'device_id = @deviceId AND cloud_workspace_id = @cloudWorkspaceId'
  settle(`${WAITING} AND ${ofWorkspace}`, { deviceId, cloudWorkspaceId })
}

/**
 * Another account is signed in: nothing that waited for the one before it may reach it. What was to be sent may have
 * arrived, and would look like somebody else's change, so it waits until its account is back. Questions are asked again
 * then, and a workspace is matched with what the person sees at the time.
 */
export function changeAccountOfOperations(deviceId: string, from: string, to: string): void {
  const values = { deviceId, from, to }
  statement(`
    UPDATE cloud_setup_operations SET status = 'left', user_id = @from
    WHERE device_id = @deviceId AND status = 'pending' AND data_json ->> 'adoption' IS NOT 'match'`).run(
    values,
  )
  settle(`${WAITING} AND device_id = @deviceId`, values)
  statement(`
    UPDATE cloud_setup_operations AS operation SET status = 'pending'
    WHERE device_id = @deviceId AND status = 'left' AND user_id = @to
      AND EXISTS (SELECT 1 FROM quartzmill_workspaces
                  WHERE id = operation.local_workspace_id
                    AND cloud_workspace_id IS operation.cloud_workspace_id)`).run(values)
  // What is left belongs to a workspace that was deleted meanwhile, or is another one in the cloud.
  settle("device_id = @deviceId AND status = 'left' AND user_id = @to", values)
}

/**
 * Settles the questions about a workspace that is to be joined with another cloud workspace than before: that decides
 * them.
 */
export function settleOperationsBeforeAdoption(
  localWorkspaceId: string,
  cloudWorkspaceId: string | null = null,
): void {
  const ofWorkspace = `
    (local_workspace_id = @localWorkspaceId OR cloud_workspace_id = @cloudWorkspaceId
     OR entity_type = 'workspace' AND entity_id = @localWorkspaceId)`
  settle(`${IS_QUESTION} AND ${ofWorkspace}`, { localWorkspaceId, cloudWorkspaceId })
}

/** Nobody is asked about a workspace that was deleted here, nor does it join the cloud any more. */
export function settleOperationsOfDeletedWorkspaces(): void {
  settle(`${IS_QUESTION} AND local_workspace_id NOT IN (SELECT id FROM quartzmill_workspaces)`, {})
}

/** Whether a person was asked before to join this workspace, whatever they decided. */
export function wasAdoptionAsked(deviceId: string, cloudWorkspaceId: string, entityId: string): boolean {
  const asked = statement(`
    SELECT 1 FROM cloud_setup_operations
    WHERE device_id = ? AND cloud_workspace_id = ? AND entity_id = ? AND last_error_code = ?`)
  return !!asked.get(deviceId, cloudWorkspaceId, entityId, ADOPTION_REQUIRED)
}

/**
 * The wait doubles with each failure, from 2 seconds to 256. It is only noted: people ask for each sync themselves, and
 * expect it at once.
 */
const DEFER_OPERATIONS = `
  UPDATE cloud_setup_operations SET
    attempt_count = attempt_count + 1,
    next_retry_at = strftime('%Y-%m-%dT%H:%M:%fZ', @now, '+' || (2 << min(attempt_count, 7)) || ' seconds'),
    last_error_code = @code, updated_at = @now
  WHERE device_id = @deviceId AND status = 'pending'`

export function deferSetupOperations(deviceId: string, code: string): void {
  statement(DEFER_OPERATIONS).run({ deviceId, code, now: new Date().toISOString() })
}
