import { expect, test } from 'vitest'
import { SetupStore } from '../../../test/cloud/SetupStore'
import { type Fate, ModelRecord, NOTHING } from './testing/ModelRecord'
import { makeRandom } from './testing/makeRandom'
import { type Computer, openComputer } from './testing/openComputer'

const SECONDS = Number(process.env.STORY_SECONDS ?? 5)
const STEPS = 14

const team = {
  gitlabProjectIds: [],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: false,
}

/** Two computers at one cloud, and what has to become of each record. */
class Story {
  cloud = new SetupStore()
  workspaceId = ''
  fates: Fate[] = ['arrives', 'arrives']
  /** What happens between the pull and the push of a sync. */
  meanwhile?: () => Promise<void>
  records = new Map<string, ModelRecord>()
  cursors = [new Map<string, number>(), new Map<string, number>()]
  computers: Computer[] = []
  told: string[] = []

  async open(): Promise<void> {
    for (const index of [0, 1]) {
      const device = `device-${index}`
      const request = (path: string, body: unknown) => this.answer(index, device, path, body)
      this.computers.push(await openComputer(device, (path, init) => request(path, init?.body)))
    }
  }

  private async answer(index: number, device: string, path: string, body: unknown): Promise<Response> {
    const { pathname, searchParams } = new URL(path, 'https://cloud')
    const reply = (answer: object) => Response.json({ schemaVersion: 2, ...answer })
    if (pathname.endsWith('/connections')) return Response.json({ workspaces: this.cloud.workspaces() })
    if (pathname.endsWith('/pull'))
      return reply({ ...this.cloud.pull(device, searchParams.get('since')!), bindings: [] })
    const { meanwhile } = this
    this.meanwhile = undefined
    await meanwhile?.()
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
    const { history } = this.cloud
    const revisionOf = (type: string) => history.filter(({ change }) => change.entityType === type).length
    this.records = new Map([
      ['name', new ModelRecord(false, 'Ferries', revisionOf('workspace'))],
      ['theme', new ModelRecord(true, 'void', revisionOf('preference'))],
      ['selectedModelId', new ModelRecord(true, NOTHING, 0)],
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

  /** Gives whether anything was sent. */
  async sync(
    index: number,
    work?: () => Promise<unknown>,
    meanwhile?: () => Promise<void>,
  ): Promise<boolean> {
    const records = () => [...this.records.values()]
    this.pull(index)
    for (const record of records()) record.scan(index)
    const isSending = records().some(record => record.isSending(index))
    this.meanwhile = isSending ? meanwhile : undefined
    await (work ?? (() => this.computers[index]!.client.syncNow()))()
    const fate = isSending ? this.fates[index]! : 'arrives'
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
      this.cursors[index] = new Map()
    }
    this.told.push(`${index} decides ${resolution} for ${entityType}`)
    await this.sync(index, () => client.resolveConflict({ operationId, resolution }))
  }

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

  createTeam(index: number, name: string): void {
    const { id } = this.computers[index]!.createTeam(this.workspaceId, { ...team, name })
    this.told.push(`${index} creates ${id} ${name}`)
    const record = new ModelRecord(false, undefined, 0)
    record.sides[index]!.value = name
    this.records.set(id, record)
  }
}

async function tell(story: Story, seed: number): Promise<void> {
  const { chance, pick } = makeRandom(seed)
  await story.begin(pick([5, 50]), chance(0.5))
  const names = ['Anchor', 'Buoy', 'Capstan']
  for (let step = 0; step < STEPS; step++) {
    const index = pick([0, 1])
    const { records, fates, told } = story
    const name = pick([...records.keys()])
    const kind = pick(['edit', 'edit', 'edit', 'create', 'sync', 'sync', 'decide'])
    if (kind === 'create' && records.size < 6) story.createTeam(index, pick(names))
    else if (kind === 'decide') await story.decide(index, pick(['keep_cloud', 'keep_local']))
    else if (kind === 'sync') {
      fates[index] = pick(['arrives', 'arrives', 'lost', 'unanswered'])
      const other = 1 - index
      const meanwhile = chance(0.3)
      told.push(`${index} syncs, which ${fates[index]}${meanwhile ? ', while the other does' : ''}`)
      await story.sync(index, undefined, meanwhile ? async () => void (await story.sync(other)) : undefined)
      fates[index] = 'arrives'
    } else if (name === 'theme') story.edit(index, name, pick(['void', 'glacier', 'chaos']))
    else if (name === 'selectedModelId') story.edit(index, name, pick(['small', 'large', NOTHING]))
    else if (records.get(name)!.sides[index]!.value !== undefined)
      story.edit(index, name, name !== 'name' && chance(0.3) ? undefined : pick(names))
  }

  for (let round = 0; round < 12; round++) {
    await story.decide(0, 'keep_local')
    await story.decide(1, 'keep_cloud')
    const sent = [await story.sync(0), await story.sync(1)]
    const isAsked = story.computers.some(({ client }) => client.status().conflicts.length)
    if (!isAsked && !sent.includes(true)) break
    expect(round, `${story.told.join('\n')}\nIt never comes to rest.`).toBeLessThan(11)
  }
  expect(story.shown(0), story.told.join('\n')).toEqual(story.shown(1))
}

test('whatever is changed on two computers, in whatever order, ends as people were told', async () => {
  const story = new Story()
  await story.open()
  const first = Number(process.env.SEED ?? Date.now() % 1e9)
  const end = Date.now() + SECONDS * 1000
  let seed = first
  for (; Date.now() < end && (seed === first || !process.env.SEED); seed++) {
    for (const { database } of story.computers) database.exec('BEGIN')
    try {
      await tell(story, seed)
    } catch (error) {
      throw new Error(`Told again with SEED=${seed}`, { cause: error })
    } finally {
      for (const { database } of story.computers) database.exec('ROLLBACK')
    }
  }
  console.info(`${seed - first} stories, from SEED=${first}`)
}, 600_000)
