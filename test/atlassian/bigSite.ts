/*
 * Builds the data of a large Jira and Confluence site in memory and takes from smallSite whatever
 * it doesn't replace. People, projects, boards and sprints come first, because each issue picks
 * from them; spaces and pages follow. One Dice, shared with bigTexts, makes the random choices, so
 * an extra roll anywhere shifts what is drawn after it. Times are counted back from now.
 */
import { DAY_MS } from '../../shared/dayMs'
import { bigTexts } from './bigTexts'
import { Dice } from './dice'
import type { SiteData, SiteHistory, SiteIssue, SiteSprint, SiteUser } from './siteData'
import { smallSite } from './smallSite'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const SPRINT = 14 * DAY_MS
const CLOSED_SPRINTS = 24
const iso = (time: number) => new Date(time).toISOString()

const FIRST = [
  'Ana',
  'Bram',
  'Chiara',
  'Dev',
  'Elif',
  'Femi',
  'Greta',
  'Hiro',
  'Ivana',
  'Jonas',
  'Kavya',
  'Luis',
]
const LAST = ['Abara', 'Brandt', 'Costa', 'Demir', 'Eriksen', 'Fontaine', 'Gupta', 'Horvat', 'Ito', 'Jansen']

function people(): SiteUser[] {
  const [account] = smallSite().users
  // Pairs 12 first names with 10 last names, which makes 120 people. An account is inactive where
  // row and column add up to a multiple of nine, as for the very first pair.
  const others = FIRST.flatMap((first, row) =>
    LAST.map((last, column) => ({
      accountId: `70121:${row}-${column}`,
      displayName: `${first} ${last}`,
      email: `${first}.${last}@example.com`.toLowerCase(),
      timeZone: 'Europe/Amsterdam',
      active: (row + column) % 9 > 0,
    })),
  )
  return [account!, ...others]
}

function sprintsOf(boardId: number, now: number): SiteSprint[] {
  // The extra half puts now in the middle of the active sprint: it is the 25th, began a week ago
  // and ends in a week. Two future sprints come after it.
  const first = now - (CLOSED_SPRINTS + 0.5) * SPRINT
  return Array.from({ length: CLOSED_SPRINTS + 3 }, (_, index) => {
    const state = index < CLOSED_SPRINTS ? 'closed' : index === CLOSED_SPRINTS ? 'active' : 'future'
    const startDate = iso(first + index * SPRINT)
    const endDate = iso(first + (index + 1) * SPRINT)
    const dates = state === 'future' ? {} : { startDate, endDate }
    // Ids of different boards stay apart as long as a board has at most 1000 sprints: board 2 has
    // 2000, 2001 and so on.
    return { id: boardId * 1000 + index, name: `Sprint ${index + 1}`, state, boardId, ...dates }
  })
}

/**
 * As much as a large company keeps: `tickets` issues and `pages` pages over a few projects, two years back from
 * now, with status histories, sprints, comments and, as after a bulk change, hundreds updated in one minute.
 */
export function bigSite({
  tickets = 20_000,
  pages = 5000,
  projects: count = 4,
  now = Date.now(),
} = {}): SiteData {
  const dice = new Dice(7)
  const texts = bigTexts(dice)
  const small = smallSite()
  const users = people()
  const anyone = () => dice.pick(users).accountId
  const statusIds = small.projects[0]!.statusIds
  // There are six keys, so count can be 1 to 6. The issues and pages below are dealt out by count
  // and expect a project at each place.
  const projects = ['ATLAS', 'BEACON', 'CEDAR', 'DELTA', 'EMBER', 'FLINT']
    .slice(0, count)
    .map((key, index) => ({
      ...small.projects[0]!,
      id: String(10_100 + index),
      key,
      name: key[0] + key.slice(1).toLowerCase(),
    }))
  const boards = projects.map(({ key }, index) => ({
    ...small.boards[0]!,
    id: index + 1,
    name: `${key} board`,
    projectKeys: [key],
  }))
  const sprints = boards.map(({ id }) => sprintsOf(id, now))
  const bulkChange = iso(now - 200 * DAY_MS)

  const issues = Array.from({ length: tickets }, (_, index): SiteIssue => {
    // Issues go to the projects in turn. With four projects, index 9 lands in the second one as
    // its third issue, BEACON-3.
    const at = index % count
    const id = String(100_000 + index)
    // Spreads the issues evenly over two years, oldest first: of 20,000, index 0 is 730 days and
    // an hour old, index 10,000 is 365 days and an hour. The hour keeps even the newest in the
    // past.
    const created = now - 730 * DAY_MS * (1 - index / tickets) - HOUR
    const steps = dice.below(3)
    const histories: SiteHistory[] = []
    let time = created
    for (let step = 0; step < steps; step += 1) {
      // A step takes a random share of the time left until now, of 20 days at most, so changes
      // stay in order and none lies in the future. The statuses are walked one by one, which is
      // why statusIds[steps] below agrees with the last history.
      time += dice.roll() * Math.min(20 * DAY_MS, now - time)
      const change = { field: 'status', from: statusIds[step]!, to: statusIds[step + 1]! }
      histories.push({ id: `${id}${step}`, authorId: anyone(), created: iso(time), items: [change] })
    }
    const mine = sprints[at]!
    // Times written by toISOString sort as text. This finds the first sprint that starts after the
    // issue was made; issues older than all sprints get the first one, and recent ones get a
    // future sprint, which has no startDate.
    const sprint = mine.find(({ startDate }) => !startDate || startDate >= iso(created))
    // Only issues last changed before the bulk change can be part of it, so updated never falls
    // before a history entry.
    const touched = dice.roll() < 0.1 && iso(time) < bulkChange
    return {
      id,
      key: `${projects[at]!.key}-${Math.floor(index / count) + 1}`,
      projectKey: projects[at]!.key,
      typeId: dice.pick(projects[at]!.issueTypes.slice(0, 2)).id,
      summary: texts.title(),
      description: texts.document(),
      statusId: statusIds[steps]!,
      priorityId: String(1 + dice.below(5)),
      assigneeId: dice.roll() < 0.85 ? anyone() : null,
      reporterId: anyone(),
      labels: texts.labels(),
      sprintIds: sprint && dice.roll() < 0.7 ? [sprint.id] : [],
      storyPoints: dice.pick([1, 2, 3, 5, 8, null]),
      rank: index + 1,
      created: iso(created),
      updated: touched ? bulkChange : iso(time),
      comments: Array.from({ length: dice.below(3) }, (_, number) => ({
        id: `${id}${number}`,
        authorId: anyone(),
        body: texts.comment(),
        created: iso(time),
        updated: iso(time),
      })),
      histories,
    }
  })

  const spaces = projects.map(({ key, name }, index) => ({ id: String(70_000 + index), key, name }))
  // The small site is spread first, so its values remain only for what isn't named below.
  return {
    ...small,
    users,
    projects,
    boards,
    sprints: sprints.flat(),
    issues,
    spaces,
    pages: Array.from({ length: pages }, (_, index) => {
      const created = iso(now - 730 * DAY_MS * (1 - index / pages) - HOUR)
      const authorId = anyone()
      // Titles come from a small stock and repeat, so the number in brackets keeps pages apart.
      return {
        id: String(900_000 + index),
        spaceId: spaces[index % count]!.id,
        title: `${texts.title()} (${index + 1})`,
        status: 'current' as const,
        authorId,
        created,
        version: { number: 1 + dice.below(9), created, authorId },
        body: texts.storage(),
      }
    }),
  }
}
