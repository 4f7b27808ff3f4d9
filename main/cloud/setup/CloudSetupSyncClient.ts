import {
  CLOUD_SETUP_SYNC_VERSION,
  cloudSetupPullResponseSchema,
  cloudSetupPushResponseSchema,
} from '../../../shared/cloud/cloudSetupChanges'
import type {
  CloudSetupSyncStatus,
  CloudSyncConflictResolution,
  CloudWorkspaceAdoption,
} from '../../../shared/cloud/cloudSetupSync'
import { logMain, summarizeError } from '../../log'
import { replaceBindings } from '../../store/cloud/cloudBindings'
import { listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { normalizePendingPreferences } from '../../store/cloud/normalizePendingPreferences'
import { placeIdentityLinks } from '../../store/cloud/placeIdentityLinks'
import { resolveSetupReferences } from '../../store/cloud/resolveReferences'
import {
  changeAccountOfOperations,
  deferSetupOperations,
  listOperationsUpToAdoptions,
  listSetupOperations,
  type SetupOperation,
  settleOperationsElsewhere,
  settleOperationsOfDeletedWorkspaces,
} from '../../store/cloud/setupOperations'
import { beginAnewForUser, FIRST_CURSOR, readSetupState, writeSetupState } from '../../store/cloud/setupState'
import { inTransaction } from '../../store/database'
import { readReply } from '../account/readReply'
import { CloudUnreachable } from '../account/sendToCloud'
import { applyChange } from './applyChange'
import { applyPushResults } from './applyPushResults'
import { contentHash } from './contentHash'
import { adoptWorkspace, resolveConflict } from './decideSetup'
import { describeSetup } from './describeSetup'
import { listElsewhere } from './listElsewhere'
import { queueLocalChanges } from './queueLocalChanges'
import { type CloudInventory, readCloudWorkspaces, type SetupRequest } from './readCloudWorkspaces'
import { retellSentChanges } from './retellSentChanges'
import type { SetupRun } from './SetupRun'
import { SyncResponseError, safeErrorCode, safeMessage } from './SyncResponseError'

const MAX_PULL_PAGES = 20
const MAX_PUSH_OPERATIONS = 100
const MORE_TO_COME = 'Your account has more than one sync brings down. Sync again to go on.'
const MORE_TO_SEND = 'There is more to send than one sync takes. Sync again to go on.'

/** Keeps the setup of this desktop's workspaces in step with the account, for the device that is signed in. */
export class CloudSetupSyncClient {
  private running?: Promise<void>
  /** Whether the cloud refused the session of this client. Whoever signs in next has another one. */
  private isSignedOut = false
  /** The workspaces that the account has, unless the cloud couldn't tell. */
  private inventory?: CloudInventory

  constructor(
    readonly deviceId: string,
    private readonly request: SetupRequest,
    /** Gives nothing while it isn't known whose account it is. */
    private readonly readUserId: () => string | undefined,
  ) {}

  status(): CloudSetupSyncStatus {
    this.noteUser()
    return describeSetup(this.deviceId, {
      isSyncing: this.running !== undefined,
      isSignedOut: this.isSignedOut,
      inventory: this.inventory,
    })
  }

  /** Asks which workspaces the account has, for the next status. False when the cloud can't tell. */
  async readInventory(): Promise<boolean> {
    this.inventory = await readCloudWorkspaces(this.request)
    return this.inventory !== undefined
  }

  /** Joins a sync that runs. Never fails: the status tells how it ended. */
  async syncNow(): Promise<CloudSetupSyncStatus> {
    this.running ??= this.run().finally(() => {
      this.running = undefined
    })
    await this.running
    return this.status()
  }

  adoptWorkspace(input: CloudWorkspaceAdoption): Promise<CloudSetupSyncStatus> {
    return this.decide(() => adoptWorkspace(this.deviceId, input))
  }

  resolveConflict(input: CloudSyncConflictResolution): Promise<CloudSetupSyncStatus> {
    return this.decide(() => resolveConflict(this.deviceId, input))
  }

  /** Waits for a sync that runs: its next page would overwrite from where a decision lets the next sync read. */
  private async decide(take: () => void): Promise<CloudSetupSyncStatus> {
    while (this.running) await this.running
    take()
    return this.syncNow()
  }

  private async run(): Promise<void> {
    const { deviceId } = this
    const run: SetupRun = { deviceId, arrived: new Set(), fromStart: false, missedChanges: false }
    try {
      this.noteUser()
      // What waits to be sent may belong to another account, which may be that of another client.
      if (!this.readUserId()) throw new CloudUnreachable()
      writeSetupState(deviceId, 'syncing')
      settleOperationsOfDeletedWorkspaces()
      normalizePendingPreferences(deviceId, contentHash('preference', { value: null }))
      // Workspaces that join the cloud do so first, since changes come down only for those that have.
      await this.push(listOperationsUpToAdoptions(deviceId))
      if (!(await this.pullAll(run))) return
      const elsewhere = await this.listWorkspacesElsewhere()
      for (const { cloudWorkspaceId } of elsewhere) settleOperationsElsewhere(deviceId, cloudWorkspaceId)
      queueLocalChanges(deviceId, elsewhere)
      await this.push(listSetupOperations(deviceId, 'pending', MAX_PUSH_OPERATIONS))
      if (!(await this.pullAll(run))) return
      const isAsked = listSetupOperations(deviceId, 'conflict', 1).length > 0
      const isLeft = listSetupOperations(deviceId, 'pending', 1).length > 0
      writeSetupState(deviceId, isAsked ? 'conflict' : 'idle', {
        synced: true,
        ...(isLeft && { message: MORE_TO_SEND }),
      })
    } catch (error) {
      logMain('warn', 'cloud.setup', 'The setup sync ended early', { error: summarizeError(error) })
      this.endEarly(error)
    }
  }

  private noteUser(): void {
    const userId = this.readUserId()
    if (!userId) return
    inTransaction(() => {
      const before = beginAnewForUser(this.deviceId, userId)
      if (before) changeAccountOfOperations(this.deviceId, before, userId)
    })
  }

  /** False when there is more than a run reads. The next one goes on from there. */
  private async pullAll(run: SetupRun): Promise<boolean> {
    const { deviceId } = this
    for (let pages = 0; pages < MAX_PULL_PAGES; pages++) {
      const { cursor } = readSetupState(deviceId)
      run.fromStart ||= cursor === FIRST_CURSOR
      const query = `schemaVersion=${CLOUD_SETUP_SYNC_VERSION}&deviceId=${encodeURIComponent(deviceId)}&since=${cursor}`
      const reply = await this.request(`/api/sync/v2/pull?${query}`, { cache: 'no-store' })
      if (!reply.ok)
        throw await SyncResponseError.from(reply, 'QuartzMill Cloud could not restore setup data.')
      const page = await readReply(cloudSetupPullResponseSchema, reply)
      inTransaction(() => {
        for (const change of page.changes) applyChange(run, change)
        // Links find their places also where nothing changed: what was just sent may have taken a place, or left one.
        for (const { id, cloudWorkspaceId } of listSyncedWorkspaces()) {
          if (!placeIdentityLinks(id, cloudWorkspaceId)) run.missedChanges = true
          resolveSetupReferences(id)
        }
        replaceBindings(page.bindings)
        writeSetupState(deviceId, 'syncing', { cursor: page.cursor })
      })
      if (page.hasMore) continue
      if (!run.missedChanges) retellSentChanges(run)
      if (!run.missedChanges) return true
      run.missedChanges = false
      writeSetupState(deviceId, 'syncing', { cursor: FIRST_CURSOR })
    }
    writeSetupState(deviceId, 'idle', {
      message: MORE_TO_COME,
      ...(run.missedChanges && { cursor: FIRST_CURSOR }),
    })
    return false
  }

  /** Comes after a pull, which tells of workspaces that are new or gone. There are none when the cloud can't tell. */
  private async listWorkspacesElsewhere() {
    if (!listSyncedWorkspaces().length) return []
    await this.readInventory()
    return listElsewhere(this.inventory)
  }

  private async push(operations: SetupOperation[]): Promise<void> {
    for (let start = 0; start < operations.length; start += MAX_PUSH_OPERATIONS)
      await this.send(operations.slice(start, start + MAX_PUSH_OPERATIONS))
  }

  private async send(operations: SetupOperation[]): Promise<void> {
    const { deviceId } = this
    const names = await this.readNames(operations)
    const body = {
      schemaVersion: CLOUD_SETUP_SYNC_VERSION,
      deviceId,
      operations: operations.map(toWire),
    }
    const reply = await this.request('/api/sync/v2/push', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    })
    if (!reply.ok) throw await SyncResponseError.from(reply, 'QuartzMill Cloud could not save setup data.')
    const { results } = await readReply(cloudSetupPushResponseSchema, reply)
    inTransaction(() => applyPushResults(deviceId, operations, results, names))
  }

  /** The names that matched workspaces take. A pull may leave them out, where this desktop gave them. */
  private async readNames(operations: SetupOperation[]): Promise<Map<string, string>> {
    if (!operations.some(({ dataJson }) => dataJson?.includes('"matchWorkspaceId"'))) return new Map()
    const workspaces = await readCloudWorkspaces(this.request)
    return new Map(workspaces?.map(({ id, name }) => [id, name]))
  }

  private endEarly(error: unknown): void {
    const { deviceId } = this
    if (error instanceof CloudUnreachable) {
      deferSetupOperations(deviceId, 'offline')
      writeSetupState(deviceId, 'offline', {
        code: 'offline',
        message: 'QuartzMill Cloud is unavailable.',
      })
      return
    }
    const code = safeErrorCode(error instanceof SyncResponseError ? error.code : undefined)
    this.isSignedOut = code === 'unauthorized'
    deferSetupOperations(deviceId, code)
    const message = safeMessage(error instanceof Error && error.message, 'QuartzMill setup sync failed.')
    writeSetupState(deviceId, stateAfter(code), { code, message })
  }
}

function stateAfter(code: string): CloudSetupSyncStatus['status'] {
  if (code === 'unauthorized') return 'signed_out'
  return code === 'invalid_request' || code === 'unsupported_schema' ? 'upgrade_required' : 'error'
}

function toWire(operation: SetupOperation) {
  const {
    operationId,
    entityType,
    entityId,
    parentId,
    cloudWorkspaceId,
    action,
    expectedRevision,
    dataJson,
  } = operation
  return {
    operationId,
    entityType,
    entityId,
    ...(parentId && { parentId }),
    ...(cloudWorkspaceId && { workspaceId: cloudWorkspaceId }),
    action,
    expectedRevision,
    ...(dataJson && { data: JSON.parse(dataJson) }),
  }
}
