/*
 * Finds what has to be sent for one workspace by comparing its records with the stored revisions.
 * Records that are there go through compare, which gives an upsert where the content hash differs;
 * those that are known as live but gone go through addDelete. Both end in add, which drops a
 * change whose record already has an operation waiting. The order of the scans is the order of the
 * result, so a team comes before its members.
 */
import type { CloudWorkspace } from '../../store/cloud/cloudWorkspaces'
import { findWaitingOperation, type SetupOperation } from '../../store/cloud/setupOperations'
import {
  listLinkRecords,
  listMemberRecords,
  listTeamRecords,
  readPreferenceRecord,
  SYNCED_PREFERENCE_KEYS,
} from '../../store/cloud/setupRecords'
import { findSetupRevision, listLiveSetupEntities, type SetupEntity } from '../../store/cloud/setupRevisions'
import { contentHash, type SetupData } from './contentHash'
import { readWorkspaceRecord } from './readSetupRecord'

export type SyncedWorkspace = CloudWorkspace & { cloudWorkspaceId: string }

type LocalChange = SetupEntity &
  Pick<SetupOperation, 'action' | 'expectedRevision'> &
  Partial<Pick<SetupOperation, 'dataJson' | 'contentHash'>>

/** What differs in a workspace from what the cloud last confirmed, and isn't queued yet, in the order to send it. */
export function findLocalChanges(deviceId: string, workspace: SyncedWorkspace): LocalChange[] {
  return new WorkspaceScan(deviceId, workspace).run()
}

class WorkspaceScan {
  private readonly changes: LocalChange[] = []

  constructor(
    private readonly deviceId: string,
    private readonly workspace: SyncedWorkspace,
  ) {}

  run(): LocalChange[] {
    const { id, cloudRevision } = this.workspace
    // Only the workspace brings a revision of its own. It serves as the expected one as long as no
    // revision is stored for the entity; other records start from 0.
    this.compare(this.entity('workspace', id), readWorkspaceRecord(id), cloudRevision)
    for (const key of SYNCED_PREFERENCE_KEYS) this.scanPreference(key)
    this.scanTeams()
    this.scanLinks()
    return this.changes
  }

  private scanPreference(key: string): void {
    const entity = this.entity('preference', key)
    const data = readPreferenceRecord(this.workspace.id, key)
    // A preference that was never synced and has no value isn't worth sending. Once it is known, a
    // null value is a change like any other, and a missing record becomes a delete.
    const isKnown = this.isLive(entity)
    if (data && (isKnown || data.value !== null)) this.compare(entity, data)
    else if (!data && isKnown) this.addDelete(entity)
  }

  private scanTeams(): void {
    const teams = listTeamRecords(this.workspace.id)
    for (const { id, data } of teams) {
      const entity = this.entity('team', id)
      // A team can be listed without data. It is then deleted if it was live, and its members
      // aren't scanned, so no deletes of their own are added for them.
      if (data) {
        this.compare(entity, data)
        // Where the team is gone in the cloud, a person has yet to say whether it goes here, too.
        if (!findWaitingOperation(this.deviceId, entity)?.deletedInCloud) this.scanMembers(id)
      } else if (this.isLive(entity)) this.addDelete(entity)
    }
    this.addMissing('team', teams)
  }

  private scanMembers(teamId: string): void {
    const members = listMemberRecords(teamId)
    for (const { id, data } of members) this.compare(this.entity('team_member', id, teamId), data)
    this.addMissing('team_member', members, teamId)
  }

  /** A link that can't travel now is still there: only a person unlinks people. */
  private scanLinks(): void {
    const links = listLinkRecords(this.workspace.id)
    for (const { id, data } of links) this.compare(this.entity('identity_link', id), data)
    this.addMissing('identity_link', links)
  }

  private addMissing(
    entityType: SetupEntity['entityType'],
    present: readonly { id: string }[],
    parentId?: string,
  ): void {
    // Teams without data are in this set as well, which keeps addMissing from adding a second
    // delete for a team that scanTeams has just handled.
    const ids = new Set(present.map(({ id }) => id))
    const { cloudWorkspaceId } = this.workspace
    for (const id of listLiveSetupEntities({ entityType, cloudWorkspaceId, parentId }))
      if (!ids.has(id)) this.addDelete(this.entity(entityType, id, parentId))
  }

  private compare(entity: SetupEntity, data: SetupData | undefined, firstRevision = 0): void {
    // No data means no change rather than a delete. Deletes come only from records that are absent
    // from their list, or from the callers' own checks.
    if (!data) return
    const known = findSetupRevision(entity)
    const hash = contentHash(entity.entityType, data)
    // Equal content is skipped only while the known record is live. If revision 4 is stored with
    // another hash, the upsert expects 4. If revision 4 was a deletion, the record is sent over 4
    // even with the same hash, since it exists here again.
    if (known && !known.deletedAt && known.contentHash === hash) return
    const expectedRevision = known?.revision ?? firstRevision
    this.add({
      ...entity,
      action: 'upsert',
      expectedRevision,
      dataJson: JSON.stringify(data),
      contentHash: hash,
    })
  }

  private addDelete(entity: SetupEntity): void {
    this.add({ ...entity, action: 'delete', expectedRevision: findSetupRevision(entity)?.revision ?? 0 })
  }

  /** A record that waits to be sent goes first as it was queued. What was changed since is found after that. */
  private add(change: LocalChange): void {
    if (!findWaitingOperation(this.deviceId, change)) this.changes.push(change)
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
