/*
 * Plays random stories on two computers that share one cloud, and checks that both end up with the
 * same records. One kind of story edits, creates, syncs and decides across several records; the
 * other changes only the people of one team. After its random steps a story syncs and answers
 * conflicts until nothing moves, and then the two sides are compared. All choices come from the
 * seed, so a failed story can be told again.
 */
import { expect, test } from 'vitest'
import { NOTHING } from './testing/ModelRecord'
import { makeRandom } from './testing/makeRandom'
import type { Computer } from './testing/openComputer'
import { Story } from './testing/Story'

/**
 * The tests tell the same stories each time, on every machine. With STORY_SECONDS they tell new ones for as long, and
 * with SEED a single one.
 */
const { SEED, STORY_SECONDS } = process.env
const STORIES = 60
/**
 * SEED wins over STORY_SECONDS: with a seed the time is 0, and the loop ends after that one story.
 */
const SECONDS = SEED ? 0 : Number(STORY_SECONDS ?? 0)
const STEPS = 12

async function tell(story: Story, seed: number): Promise<void> {
  const { chance, pick } = makeRandom(seed)
  await story.begin(pick([5, 50]), chance(0.5))
  const names = ['Anchor', 'Buoy', 'Capstan']
  for (let step = 0; step < STEPS; step++) {
    const index = pick([0, 1])
    const { records, fates, told } = story
    const name = pick([...records.keys()])
    // Repeated entries are weights: of eight draws, three are edits and two are syncs on average.
    const kind = pick(['edit', 'edit', 'edit', 'create', 'sync', 'sync', 'decide', 'visit'])
    // Once there are six records, a drawn 'create' falls through the whole chain and ends as an
    // edit of the record that was picked.
    if (kind === 'create' && records.size < 6) story.createTeam(index, pick(names))
    else if (kind === 'decide') await story.decide(index, pick(['keep_cloud', 'keep_local']))
    else if (kind === 'visit') await story.visit(index)
    else if (kind === 'sync') {
      fates[index] = pick(['arrives', 'arrives', 'lost', 'unanswered'])
      const other = 1 - index
      const meanwhile = chance(0.3)
      told.push(`${index} syncs, which ${fates[index]}${meanwhile ? ', while the other does' : ''}`)
      await story.sync(index, {
        meanwhile: meanwhile ? async () => void (await story.sync(other)) : undefined,
      })
      // The fate holds for one sync only. Left at 'lost', it would also disturb the rounds below,
      // which need a working connection to come to rest.
      fates[index] = 'arrives'
    } else if (name === 'theme') story.edit(index, name, pick(['void', 'glacier', 'chaos']))
    else if (name === 'selectedModelId') story.edit(index, name, pick(['small', 'large', NOTHING]))
    else if (records.get(name)!.sides[index]!.value !== undefined)
      story.edit(index, name, name !== 'name' && chance(0.3) ? undefined : pick(names))
  }

  // The answers are opposite so that they agree: computer 0 keeps its own side and computer 1
  // gives way to the cloud. The loop stops when no conflict is open and neither sync returned
  // true; reaching the twelfth round fails the story.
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

const people = ['ada', 'grace', 'edsger']

/** Tells of the people in a team, whose changes may clash: two members for one person can't be stored. */
async function tellOfPeople(story: Story, seed: number): Promise<void> {
  const { chance, pick } = makeRandom(seed)
  await story.begin(50, chance(0.5))
  const { computers, told } = story
  const teamId = story.createTeam(0, 'Harbour')
  // Computer 0 syncs first, so that the team it just created can reach the cloud before computer 1
  // asks.
  for (const { client } of computers) await client.syncNow()
  // Keyed by id and without the sort order, so the final comparison is about who is in the team
  // and under which name, not about their order.
  const membersOf = ({ listTeamMembers }: Computer) =>
    new Map(listTeamMembers(teamId).map(({ id, jiraUserId, displayName }) => [id, [jiraUserId, displayName]]))
  const decide = async ({ client }: Computer, resolution: 'keep_cloud' | 'keep_local') => {
    // Answers one conflict per call, so several open ones take several rounds.
    const [conflict] = client.status().conflicts
    if (conflict) await client.resolveConflict({ operationId: conflict.operationId, resolution })
  }
  for (let step = 0; step < STEPS; step++) {
    const index = pick([0, 1])
    const computer = computers[index]!
    const kind = pick(['set', 'set', 'sync', 'decide'])
    if (kind === 'sync') await computer.client.syncNow()
    else if (kind === 'decide') await decide(computer, pick(['keep_cloud', 'keep_local']))
    else {
      // Ids are handed out by position after the filter, not by person. If ada and grace are known
      // and only grace is drawn, grace gets the id that was ada's, which is how clashes over one
      // person arise.
      const known = computer.listTeamMembers(teamId)
      const given = people
        .filter(() => chance(0.6))
        .map((jiraUserId, sortOrder) => ({
          id: known[sortOrder]?.id,
          jiraUserId,
          displayName: pick(people),
          sortOrder,
        }))
      // Only the array is turned round; the sortOrder values stay with their people, so the store
      // gets them out of order.
      if (chance(0.5)) given.reverse()
      computer.setTeamMembers(teamId, given)
    }
    told.push(`${index} ${kind}s: ${JSON.stringify([...membersOf(computer)])}`)
  }
  for (let round = 0; ; round++) {
    // A round is quiet when the cloud's history hasn't grown and no conflict is left.
    const before = story.cloud.history.length
    for (const computer of computers) {
      await decide(computer, 'keep_local')
      const { status, message } = await computer.client.syncNow()
      expect(['idle', 'conflict'], `${message}\n${told.join('\n')}`).toContain(status)
    }
    const isAsked = computers.some(({ client }) => client.status().conflicts.length)
    if (!isAsked && story.cloud.history.length === before) break
    expect(round, `${told.join('\n')}\nIt never comes to rest.`).toBeLessThan(20)
  }
  expect(membersOf(computers[0]!), told.join('\n')).toEqual(membersOf(computers[1]!))
}

test(
  'whatever is changed on two computers, in whatever order, ends as people were told',
  async () => {
    const story = new Story()
    await story.open()
    const first = Number(SEED ?? (SECONDS ? Date.now() % 1e9 : 1))
    // By default seeds 1 to 60 are told. SEED=7 gives 7 to 7. With seconds, the first seed comes
    // from the clock and the loop goes on until the time is up.
    const last = SEED || SECONDS ? first : STORIES
    const end = Date.now() + SECONDS * 1000
    let seed = first
    for (; seed <= last || Date.now() < end; seed++) {
      // Both databases are rolled back after a story, even a failed one, so the next starts from
      // the same stored state without opening new ones.
      for (const { database } of story.computers) database.exec('BEGIN')
      try {
        // Seeds divisible by 3 tell of people, which makes 20 of the default 60. The seed alone
        // picks the kind, so telling it again gives the same one.
        await (seed % 3 ? tell : tellOfPeople)(story, seed)
      } catch (error) {
        throw new Error(`Told again with SEED=${seed}`, { cause: error })
      } finally {
        for (const { database } of story.computers) database.exec('ROLLBACK')
      }
    }
    console.info(`${seed - first} stories, from SEED=${first}`)
  },
  (SECONDS + 120) * 1000,
)
