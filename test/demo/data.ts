/*
 * Turns the written pages, people and tickets into the data of one Atlassian site, with all dates
 * counted back from a given present moment. Sprints are planned first, then pages get their ids,
 * and only then can tickets be built, because their texts link to pages by title. For each ticket
 * tellStory supplies the times, from which the comments and the status history are dated. One id
 * counter and one Dice serve the whole build, so moving a step changes the ids after it.
 */
import { DAY_MS } from '../../shared/dayMs'
import { Dice } from '../atlassian/dice'
import type { SiteData, SiteHistory, SiteIssue, SitePage } from '../atlassian/siteData'
import { smallSite } from '../atlassian/smallSite'
import { toDocument } from './markup/toDocument'
import { toStorage } from './markup/toStorage'
import { pages as PAGES } from './pages'
import { people } from './people'
import { boards, projects, statuses } from './projects'
import { atWork, planSprints, ZONE } from './schedule'
import { type Story, tellStory } from './tellStory'
import type { Ticket } from './ticket'
import { helpTickets } from './tickets/help'
import { passageDone } from './tickets/passageDone'
import { passageNext } from './tickets/passageNext'
import { passageSprint } from './tickets/passageSprint'
import { quayTickets } from './tickets/quay'
import { tideTickets } from './tickets/tide'

const PASSAGE_SPRINTS = {
  name: 'Passage',
  boardId: 11,
  firstId: 131,
  number: 32,
  goals: [
    'Danish passengers can pay the way they are used to',
    'Islanders get their price without asking',
    'No ferry leaves with places that somebody wanted',
    'Nobody has to measure their car',
    'Passengers move their booking without calling us',
    'Summer opens without a queue',
  ],
  ahead: 1,
}
const TIDE_SPRINTS = {
  name: 'Tide',
  boardId: 13,
  firstId: 171,
  number: 14,
  goals: [
    'Timetables write themselves',
    'Quiet nights and quick tests',
    'A bad release reaches one customer at most',
    'New customers start within a day',
  ],
  ahead: 1,
}

/**
 * The tickets of each project. Those with lower numbers were written earlier: the first one `begunDaysAgo`, the last one
 * lately.
 */
const TICKETS: { tickets: Ticket[]; begunDaysAgo: number }[] = [
  { tickets: [...passageSprint, ...passageNext, ...passageDone], begunDaysAgo: 95 },
  { tickets: quayTickets, begunDaysAgo: 80 },
  { tickets: tideTickets, begunDaysAgo: 55 },
  { tickets: helpTickets, begunDaysAgo: 12 },
]
const SPACES = [
  { id: '65601', key: 'HOME', name: 'Kestrel Harbour' },
  { id: '65602', key: 'PASS', name: 'Passage' },
  { id: '65603', key: 'ENG', name: 'Engineering' },
  { id: '65604', key: 'QUAY', name: 'Quay' },
]

/**
 * Throws for a person who is not in people, so a misspelt name in a page or ticket stops the
 * build.
 */
const accountOf = (person: string) => people.find(({ id }) => id === person)!.accountId
const iso = (time: number) => new Date(time).toISOString()
/**
 * Drops everything but the digits: PAS-12 gives 12. A project key must therefore hold no digit
 * itself.
 */
const numberOf = ({ key }: Ticket) => Number(key.replace(/\D+/, ''))

/**
 * Kestrel Harbour, a made-up company that writes software for ferries, in the middle of its work: everything is
 * dated so that the present moment lies in the second week of a sprint. `url` is the site's own address.
 */
export function demoSite({ now = Date.now(), url = '' } = {}): SiteData {
  const dice = new Dice(41)
  let lastId = 30_000
  // Pages, issues, comments and histories share this counter, so no two of them get the same id.
  // The first is 30001.
  const newId = () => String(++lastId)
  const small = smallSite()
  // The order matters: issues pick their plan by position, 0 for Passage and 1 for Tide.
  const sprints = [planSprints(now, PASSAGE_SPRINTS), planSprints(now, TIDE_SPRINTS)]

  const pages = PAGES.map((page): SitePage => {
    const space = SPACES.find(({ key }) => key === page.space)!
    const edited = iso(atWork(now - page.edited * DAY_MS - dice.below(600) * 60_000, now))
    // Each version adds 21 days to the age of a page: edited 10 days ago with 3 versions, it was
    // created about 73 days ago. With a single version, creation and edit are the same moment.
    const { versions = 1 } = page
    return {
      id: newId(),
      spaceId: space.id,
      title: page.title,
      status: 'current',
      authorId: accountOf(page.by),
      created: versions > 1 ? iso(atWork(now - (page.edited + versions * 21) * DAY_MS, now)) : edited,
      version: { number: versions, created: edited, authorId: accountOf(page.by) },
      body: toStorage(page.text),
    }
  })
  // Parents are set in a second pass, since a page may stand in the list before the one it lies
  // under, whose id would not exist yet. Both lists have the same order, so the index fits both.
  for (const [index, { under }] of PAGES.entries()) {
    if (under) pages[index]!.parentId = pages.find(({ title }) => title === under)!.id
  }
  // Needs the finished pages, so it may only be called after them. A link to an unknown title
  // throws instead of leaving a dead link in a ticket.
  const addressOf = (title: string) => {
    const page = pages.find(known => known.title === title)
    if (!page) throw new Error(`The demo links to "${title}", which nobody has written.`)
    const space = SPACES.find(({ id }) => id === page.spaceId)!
    return `${url}/wiki/spaces/${space.key}/pages/${page.id}`
  }

  function historiesOf(ticket: Ticket, { moves }: Story, statusId: (name: string) => string): SiteHistory[] {
    // A ticket that is assigned to nobody has its moves made by its author.
    const owner = people.find(({ id }) => id === (ticket.for ?? ticket.by))!
    const taken = { field: 'assignee', from: null, to: owner.accountId, fromText: null, toText: owner.name }
    return moves.map(({ at, from, to }, index) => {
      const moved = { field: 'status', from: statusId(from), to: statusId(to) }
      // Whoever starts on a ticket takes it in the same step.
      const items = index === 0 && ticket.for ? [taken, moved] : [moved]
      return { id: newId(), authorId: owner.accountId, created: iso(at), items }
    })
  }

  const issues = TICKETS.flatMap(({ tickets, begunDaysAgo }) => {
    const numbers = tickets.map(numberOf)
    // Taken over all numbers and not from the ends of the list, because the tickets of Passage are
    // joined from three lists that need not be in order.
    const [first, last] = [Math.min(...numbers), Math.max(...numbers)]
    return tickets.map((ticket, index): SiteIssue => {
      const project = projects.find(({ key }) => ticket.key.startsWith(`${key}-`))!
      // Keeps the order of the project's statusIds, which becomes the workflow of the story. Its
      // first status is also the one a ticket has when it names none.
      const known = project.statusIds.map(id => statuses.find(status => status.id === id)!)
      const statusId = (name: string) => known.find(status => status.name === name)!.id
      const plan = sprints[project.key === 'TIDE' ? 1 : 0]!
      // The number counts from the active sprint: 0 is the active one, 1 the next, -1 the one
      // before. A place outside the plan gives undefined, and the ticket is then in no sprint.
      const sprint =
        ticket.sprint === undefined
          ? undefined
          : plan[plan.findIndex(({ state }) => state === 'active') + ticket.sprint]
      // Runs from 0 for the lowest number to 1 for the highest. With numbers 10 to 30 begun 80
      // days ago, ticket 20 has share 0.5 and was written 40.3 days ago, and ticket 30 only 0.3
      // days ago. A project needs at least two different numbers, or this divides by zero.
      const share = (numberOf(ticket) - first) / (last - first)
      const written = now - (begunDaysAgo * (1 - share) + 0.3) * DAY_MS
      const story = tellStory(ticket, { now, dice, workflow: known.map(({ name }) => name), sprint, written })
      return {
        id: newId(),
        key: ticket.key,
        projectKey: project.key,
        typeId: project.issueTypes.find(({ name }) => name === (ticket.type ?? 'Task'))!.id,
        summary: ticket.title,
        description: toDocument(ticket.text, addressOf),
        statusId: statusId(ticket.status ?? known[0]!.name),
        priorityId: small.priorities.find(({ name }) => name === (ticket.priority ?? 'Medium'))!.id,
        assigneeId: ticket.for ? accountOf(ticket.for) : null,
        reporterId: accountOf(ticket.by),
        labels: ticket.labels ?? [],
        sprintIds: sprint ? [sprint.id] : [],
        storyPoints: ticket.points ?? null,
        rank: index + 1,
        created: iso(story.created),
        updated: iso(story.updated),
        comments: (ticket.comments ?? []).map(([author, text], at) => {
          // The story holds the time of each comment at the same index as the comment itself.
          const created = iso(story.comments[at]!)
          return {
            id: newId(),
            authorId: accountOf(author),
            body: toDocument(text, addressOf),
            created,
            updated: created,
          }
        }),
        histories: historiesOf(ticket, story, statusId),
      }
    })
  })

  // The small site is spread first, so that the fields below replace its own, while others, such
  // as the priorities used above, stay.
  return {
    ...small,
    users: people.map(({ accountId, name, email, portrait, id }) => ({
      accountId,
      displayName: name,
      email,
      portrait,
      timeZone: ZONE,
      active: true,
      ...(id === 'mara' ? { apiToken: 'kestrel-harbour-demo' } : {}),
    })),
    statuses,
    projects,
    boards,
    sprints: sprints.flat(),
    issues,
    spaces: SPACES,
    pages,
  }
}
