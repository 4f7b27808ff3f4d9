import { type CloudWorkspace, listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { resolveSetupReferences } from '../../store/cloud/resolveReferences'
import {
  findWaitingOperation,
  insertSetupOperation,
  settleOperationsOfTeam,
} from '../../store/cloud/setupOperations'
import {
  listLinkRecords,
  listMemberRecords,
  listTeamRecords,
  readPreferenceRecord,
  SYNCED_PREFERENCE_KEYS,
} from '../../store/cloud/setupRecords'
import { findSetupRevision, listLiveSetupEntities, type SetupEntity } from '../../store/cloud/setupRevisions'
import { inTransaction } from '../../store/database'
import { contentHash, type SetupData } from './contentHash'
import { readWorkspaceRecord } from './readSetupRecord'

type SyncedWorkspace = CloudWorkspace & { cloudWorkspaceId: string }

/** Finds what differs here from what the cloud last confirmed, except in workspaces of another account. */
export function queueLocalChanges(deviceId: string, elsewhere: readonly { id: string }[]): void {
  const ids = new Set(elsewhere.map(({ id }) => id))
  for (const workspace of listSyncedWorkspaces().filter(({ id }) => !ids.has(id)))
    inTransaction(() => {
      resolveSetupReferences(workspace.id)
      new WorkspaceScan(deviceId, workspace).queueChanges()
    })
}

class WorkspaceScan {
  constructor(
    private readonly deviceId: string,
    private readonly workspace: SyncedWorkspace,
  ) {}

  queueChanges(): void {
    const { id, cloudRevision } = this.workspace
    this.queueIfChanged(this.entity('workspace', id), readWorkspaceRecord(id), cloudRevision)
    for (const key of SYNCED_PREFERENCE_KEYS) this.queuePreference(key)
    this.queueTeams()
    this.queueLinks()
  }

  private queuePreference(key: string): void {
    const entity = this.entity('preference', key)
    const data = readPreferenceRecord(this.workspace.id, key)
    const isKnown = this.isLive(entity)
    if (data && (isKnown || data.value !== null)) this.queueIfChanged(entity, data)
    else if (!data && isKnown) this.queueDelete(entity)
  }

  private queueTeams(): void {
    const teams = listTeamRecords(this.workspace.id)
    for (const { id, data } of teams) {
      const entity = this.entity('team', id)
      if (data) {
        this.queueIfChanged(entity, data)
        this.queueMembers(id)
      } else if (this.isLive(entity)) {
        settleOperationsOfTeam(entity)
        this.queueDelete(entity)
      }
    }
    this.queueMissingDeletes('team', teams)
  }

  private queueMembers(teamId: string): void {
    const members = listMemberRecords(teamId)
    for (const { id, data } of members) this.queueIfChanged(this.entity('team_member', id, teamId), data)
    this.queueMissingDeletes('team_member', members, teamId)
  }

  /** A link that can't travel now is still there: only a person unlinks people. */
  private queueLinks(): void {
    const links = listLinkRecords(this.workspace.id)
    for (const { id, data } of links) this.queueIfChanged(this.entity('identity_link', id), data)
    this.queueMissingDeletes('identity_link', links)
  }

  private queueMissingDeletes(
    entityType: SetupEntity['entityType'],
    present: readonly { id: string }[],
    parentId?: string,
  ): void {
    const ids = new Set(present.map(({ id }) => id))
    const { cloudWorkspaceId } = this.workspace
    for (const id of listLiveSetupEntities({ entityType, cloudWorkspaceId, parentId }))
      if (!ids.has(id)) this.queueDelete(this.entity(entityType, id, parentId))
  }

  private queueIfChanged(entity: SetupEntity, data: SetupData | undefined, firstRevision = 0): void {
    if (!data) return
    const known = findSetupRevision(entity)
    const hash = contentHash(entity.entityType, data)
    if (known && !known.deletedAt && known.contentHash === hash) return
    this.queue(entity, 'upsert', known?.revision ?? firstRevision, data)
  }

  private queueDelete(entity: SetupEntity): void {
    this.queue(entity, 'delete', findSetupRevision(entity)?.revision ?? 0)
  }

  /** What waits already goes first, as it was queued; what came after it is found once that is done. */
  private queue(
    entity: SetupEntity,
    action: 'upsert' | 'delete',
    expectedRevision: number,
    data?: SetupData,
  ): void {
    if (findWaitingOperation(this.deviceId, entity)) return
    insertSetupOperation(this.deviceId, {
      ...entity,
      localWorkspaceId: this.workspace.id,
      action,
      expectedRevision,
      ...(data && { dataJson: JSON.stringify(data), contentHash: contentHash(entity.entityType, data) }),
    })
  }

  private isLive(entity: SetupEntity): boolean {
    const known = findSetupRevision(entity)
    return known !== undefined && known.deletedAt === null
  }

  private entity(entityType: SetupEntity['entityType'], entityId: string, parentId?: string): SetupEntity {
    return {
      entityType,
      cloudWorkspaceId: this.workspace.cloudWorkspaceId,
      entityId,
      ...(parentId && { parentId }),
    }
  }
}
