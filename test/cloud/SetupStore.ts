import { randomUUID } from 'node:crypto'
import type { CloudSetupChange, CloudSetupOperation } from '../../shared/cloud/cloudSetupChanges'

/** What a change is about, and what it leaves there. */
export type SetupEdit = Pick<CloudSetupChange, 'entityType' | 'workspaceId' | 'entityId' | 'parentId'> & {
  /** Null deletes the entity. */
  data: CloudSetupChange['data']
}

type Entity = Pick<CloudSetupChange, 'entityType' | 'workspaceId' | 'entityId' | 'parentId'>

export type PushResult =
  | { status: 'applied'; operationId: string; [name: string]: unknown }
  | { status: 'conflict'; operationId: string; conflict: Record<string, unknown> }

/** Under which an entity is found. A workspace has the cloud's own id, since each desktop has another one for it. */
const keyOf = ({ entityType, workspaceId, entityId, parentId = '' }: Entity) =>
  entityType === 'workspace' ? workspaceId : JSON.stringify([workspaceId, entityType, parentId, entityId])

/** The workspaces, preferences, teams and links of an account: a history of changes, and nothing beside it. */
export class SetupStore {
  /** Every change ever made, with the device it came from. */
  readonly history: { change: CloudSetupChange; deviceId?: string }[] = []
  /** How many changes a page of a pull has. */
  pageSize = 50
  /** Whether a desktop is told of its own changes as well. */
  echoes = true
  /** Called with each new workspace, for instance to give it connections. */
  onWorkspace: (workspaceId: string) => void = () => {}
  /** The number of the latest change. It has more digits than a JavaScript number can hold. */
  private seq = 10n ** 30n
  private readonly answered = new Map<string, PushResult>()

  /** The latest change of an entity. A deleted one still has its revision. */
  find(entity: Entity): CloudSetupChange | undefined {
    const key = keyOf(entity)
    return this.history.findLast(({ change }) => keyOf(change) === key)?.change
  }

  /** The workspaces that aren't deleted. */
  workspaces(): { id: string; localId: string; name: string; slug: string }[] {
    const latest = new Map(this.history.map(({ change }) => [keyOf(change), change]))
    return [...latest.values()].flatMap(change =>
      change.entityType === 'workspace' && change.data
        ? {
            id: change.workspaceId,
            localId: change.entityId,
            name: change.data.name,
            slug: change.data.slug,
          }
        : [],
    )
  }

  /** A workspace as another desktop puts it here. Gives its id in the cloud. */
  addWorkspace(localId: string, name: string): string {
    const workspaceId = randomUUID()
    const data = { name, slug: name.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-'), icon: null, sortOrder: 0 }
    this.write({ entityType: 'workspace', workspaceId, entityId: localId, data })
    return workspaceId
  }

  /** Changes an entity as another desktop does, or somebody in the browser. */
  write({ data, ...entity }: SetupEdit, deviceId?: string): CloudSetupChange {
    const before = this.find(entity)
    this.seq += 1n
    const earlier: Record<string, unknown> = { ...before?.data }
    const changedFields = Object.entries(data ?? {})
      .filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(earlier[name]))
      .map(([name]) => name)
    const change = {
      seq: String(this.seq),
      ...entity,
      entityId: before?.entityId ?? entity.entityId,
      revision: (before?.revision ?? 0) + 1,
      deleted: data === null,
      changedFields,
      data,
    } as CloudSetupChange
    this.history.push({ change, deviceId })
    if (!before && change.entityType === 'workspace') this.onWorkspace(change.workspaceId)
    return change
  }

  pull(deviceId: string, since: string) {
    const waiting = this.history.filter(
      ({ change, deviceId: origin }) =>
        BigInt(change.seq) > BigInt(since) && (this.echoes || origin !== deviceId),
    )
    const changes = waiting.slice(0, this.pageSize).map(({ change }) => change)
    const hasMore = waiting.length > changes.length
    const end = this.history.at(-1)?.change.seq ?? since
    return { cursor: hasMore ? changes.at(-1)!.seq : end, hasMore, changes }
  }

  push(deviceId: string, operations: CloudSetupOperation[]) {
    const results = operations.map(operation => {
      const result = this.answered.get(operation.operationId) ?? this.apply(deviceId, operation)
      this.answered.set(operation.operationId, result)
      return result
    })
    const applied = results.filter(({ status }) => status === 'applied').length
    const counts = { applied, conflicts: results.length - applied }
    return { results, cursor: this.history.at(-1)?.change.seq ?? '0', counts }
  }

  private apply(deviceId: string, operation: CloudSetupOperation): PushResult {
    const { operationId, entityType, entityId, parentId, action, expectedRevision, data } = operation
    const done = ({ workspaceId, revision, seq }: CloudSetupChange): PushResult => {
      const entity = { entityType, entityId, workspaceId }
      return { operationId, status: 'applied', ...entity, revision, seq }
    }
    const refuse = (code: string, current?: CloudSetupChange): PushResult => {
      const currentRevision = current?.revision ?? null
      const currentFields = Object.keys(current?.data ?? {})
      const conflict = { code, entityType, entityId, expectedRevision, currentRevision, currentFields }
      return { operationId, status: 'conflict', conflict }
    }

    if (data && 'adoption' in data && data.adoption === 'create') {
      const { adoption, ...created } = data
      const workspaceId = randomUUID()
      return done(this.write({ entityType: 'workspace', workspaceId, entityId, data: created }, deviceId))
    }
    const isMatch = data && 'adoption' in data
    const workspaceId = (isMatch ? data.matchWorkspaceId : operation.workspaceId) ?? ''
    const workspace = this.find({ entityType: 'workspace', workspaceId, entityId: '' })
    if (!workspace || workspace.deleted) return refuse('workspace_missing', workspace)
    if (isMatch) return done(workspace)

    const entity = { entityType, workspaceId, entityId, ...(parentId && { parentId }) }
    const current = this.find(entity)
    if ((current?.revision ?? 0) !== expectedRevision) return refuse('revision_conflict', current)
    const team = parentId && this.find({ entityType: 'team', workspaceId, entityId: parentId })
    if (entityType === 'team_member' && action === 'upsert' && (!team || team.deleted))
      return refuse('team_missing', current)
    return done(this.write({ ...entity, data: action === 'delete' ? null : data! } as SetupEdit, deviceId))
  }
}
