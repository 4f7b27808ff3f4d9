/*
 * Plays edits, syncs and lost pushes on two sync clients, and holds what each computer shows
 * against a `ModelRecord` for every record. `open` has to come before `begin`, which gives the
 * same two computers a new cloud and workspace. Edits go to a computer's store and to the model
 * alike. `sync` leads the model through pull, scan and push around the client's own sync, and then
 * compares the two.
 */
import { expect } from 'vitest'
import { SetupStore } from '../../../../test/cloud/SetupStore'
import { type Fate, ModelRecord, NOTHING } from './ModelRecord'
import { type Computer, openComputer } from './openComputer'

const teamFields = {
  gitlabProjectIds: [],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: false,
}

/** Two computers at one cloud, and what has to become of each record. */
export class Story {
  cloud = new SetupStore()
  workspaceId = ''
  /**
   * By computer. Both `answer` and the model in `sync` go by it, so it has to stay the same during
   * a sync; `begin` does not reset it.
   */
  fates: Fate[] = ['arrives', 'arrives']
  /** What happens between the pull and the push of a sync. */
  meanwhile?: () => Promise<void>
  records = new Map<string, ModelRecord>()
  /**
   * By computer, the length of each record's history at the last pull. Emptied, it lets the model
   * read again all revisions after the one a side stands at.
   */
  cursors = [new Map<string, number>(), new Map<string, number>()]
  computers: Computer[] = []
  told: string[] = []

  async open(): Promise<void> {
    for (const index of [0, 1]) {
      const device = `device-${index}`
      const request = (path: string, body: unknown) => this.answer(index, device, path, body)
      this.computers.push(
        await openComputer(
          device,
          (path, init) => request(path, init?.body),
          () => 'somebody',
        ),
      )
    }
  }

  private async answer(index: number, device: string, path: string, body: unknown): Promise<Response> {
    const { pathname, searchParams } = new URL(path, 'https://cloud')
    const reply = (answer: object) => Response.json({ schemaVersion: 2, ...answer })
    if (pathname.endsWith('/connections')) return Response.json({ workspaces: this.cloud.workspaces() })
    if (pathname.endsWith('/pull'))
      return reply({ ...this.cloud.pull(device, searchParams.get('since')!), bindings: [] })
    const { meanwhile } = this
    // Taken out before it runs, so that a push made by the other computer within it does not start
    // it again.
    this.meanwhile = undefined
    await meanwhile?.()
    // A lost push fails before the cloud has it, an unanswered one after, so of the two only the
    // second leaves a revision behind. `ModelRecord.push` draws the same line.
    if (this.fates[index] === 'lost') throw new Error('lost')
    const answer = reply(this.cloud.push(device, JSON.parse(String(body)).operations))
    if (this.fates[index] === 'unanswered') throw new Error('unanswered')
    return answer
  }

  async begin(pageSize: number, echoes: boolean): Promise<void> {
    this.cloud = new SetupStore()
    Object.assign(this.cloud, { pageSize, echoes })
    this.told = []
    const [desk, laptop] = this.computers
    this.workspaceId = desk!.createWorkspaceInDb(desk!.database, 'Ferries').id
    await desk!.client.adoptWorkspace({ workspaceId: this.workspaceId, mode: 'create' })
    desk!.setPreference(this.workspaceId, 'theme', 'void')
    await desk!.client.syncNow()
    await laptop!.client.syncNow()
    // The model starts from as many revisions as the cloud recorded. Counting by type is enough,
    // as `theme` is the only preference set so far.
    const { history } = this.cloud
    const revisionOf = (type: string) => history.filter(({ change }) => change.entityType === type).length
    this.records = new Map([
      ['name', new ModelRecord({ value: 'Ferries', revision: revisionOf('workspace') })],
      ['theme', new ModelRecord({ isPreference: true, value: 'void', revision: revisionOf('preference') })],
      ['selectedModelId', new ModelRecord({ isPreference: true, value: NOTHING, revision: 0 })],
    ])
    this.cursors = [new Map(), new Map()]
  }

  shown(index: number): Record<string, string> {
    const computer = this.computers[index]!
    const { theme, selectedModelId } = computer.getPreferencesFromDb(this.workspaceId)
    return {
      name: computer.getWorkspaceFromDb(this.workspaceId, computer.database)!.name,
      theme,
      selectedModelId: selectedModelId || NOTHING,
      ...Object.fromEntries(computer.listTeams(this.workspaceId).map(({ id, name }) => [id, name])),
    }
  }

  private check(index: number): void {
    const expected = [...this.records].map(([id, { sides }]) => [id, sides[index]!.value])
    const conflicts = [...this.records.values()].filter(({ sides }) => sides[index]!.waiting?.isAsked)
    const { client } = this.computers[index]!
    // `toEqual` passes over properties that are undefined, so a team that the model has as
    // undefined matches one that the computer does not list.
    expect(
      { ...this.shown(index), conflicts: client.status().conflicts.length },
      this.told.join('\n'),
    ).toEqual({ ...Object.fromEntries(expected), conflicts: conflicts.length })
  }

  private pull(index: number): void {
    for (const [id, record] of this.records) {
      record.pull(index, this.cursors[index]!.get(id) ?? 0, this.cloud.echoes)
      this.cursors[index]!.set(id, record.history.length)
    }
  }

  /** Syncs a computer, by `work` if that does more than a sync, and tells whether anything was sent. */
  async sync(
    index: number,
    { work, meanwhile }: { work?: () => Promise<unknown>; meanwhile?: () => Promise<void> } = {},
  ): Promise<boolean> {
    const records = () => [...this.records.values()]
    this.pull(index)
    for (const record of records()) record.scan(index)
    const isSending = records().some(record => record.isSending(index))
    // With nothing to send, no push would take `meanwhile` out, and it would be left for a later
    // sync.
    this.meanwhile = isSending ? meanwhile : undefined
    await (work ?? (() => this.computers[index]!.client.syncNow()))()
    const fate = isSending ? this.fates[index]! : 'arrives'
    // `filter` calls `push` on every record, where `some` would stop at the first that returns
    // true and leave the others waiting.
    if (records().filter(record => record.push(index, fate)).length) this.cursors[index] = new Map()
    if (fate === 'arrives') this.pull(index)
    this.check(index)
    return isSending
  }

  async decide(index: number, resolution: 'keep_cloud' | 'keep_local'): Promise<void> {
    const { client } = this.computers[index]!
    const [conflict] = client.status().conflicts
    if (!conflict) return
    const { operationId, entityType, entityId } = conflict
    const record = this.records.get(entityType === 'workspace' ? 'name' : entityId)!
    if (resolution === 'keep_local') record.keepLocal(index)
    else {
      record.keepCloud(index)
      // `keepCloud` steps back to just before the revision in conflict, but a pull starts after
      // the larger of revision and cursor. With a conflict at revision 4 the side goes to 3, while
      // a cursor of 4 would start at 5; without it revision 4 is read again.
      this.cursors[index] = new Map()
    }
    this.told.push(`${index} decides ${resolution} for ${entityType}`)
    await this.sync(index, { work: () => client.resolveConflict({ operationId, resolution }) })
  }

  /** Somebody else signs in on the computer, syncs and leaves. */
  async visit(index: number): Promise<void> {
    const { client, openClient } = this.computers[index]!
    const own = new SetupStore()
    const answer = async (path: string) =>
      Response.json(
        path.includes('/pull')
          ? { schemaVersion: 2, ...own.pull(client.deviceId, '0'), bindings: [] }
          : { workspaces: [] },
      )
    await openClient(client.deviceId, answer, () => 'somebody else').syncNow()
    this.told.push(`${index} has a visitor`)
    for (const record of this.records.values()) record.beLeft(index)
    this.cursors[index] = new Map()
  }

  /**
   * `undefined` deletes a team and `NOTHING` takes back a preference; the workspace's name needs a
   * value. In the model only `value` changes, and the next `scan` finds the edit by its difference
   * from `base`.
   */
  edit(index: number, name: string, value: string | undefined): void {
    const computer = this.computers[index]!
    const { workspaceId } = this
    this.told.push(`${index} sets ${name} to ${value}`)
    if (name === 'name') computer.updateWorkspaceInDb(computer.database, workspaceId, { name: value! })
    else if (name === 'theme' || name === 'selectedModelId')
      computer.setPreference(workspaceId, name, value === NOTHING ? undefined : value)
    else if (value === undefined) computer.deleteTeam(name)
    else computer.updateTeam(name, { name: value })
    this.records.get(name)!.sides[index]!.value = value
  }

  createTeam(index: number, name: string): string {
    const { id } = this.computers[index]!.createTeam(this.workspaceId, { ...teamFields, name })
    this.told.push(`${index} creates ${id} ${name}`)
    // With no revision and a name on one side only, the other computer is expected to show no such
    // team until it pulls.
    const record = new ModelRecord({ revision: 0 })
    record.sides[index]!.value = name
    this.records.set(id, record)
    return id
  }
}
