/*
 * Sums up the tickets in view in two passes. The first asks for the tickets of three states, and
 * for the commits too if the system text names a sprint; the second counts, sorts and prints what
 * came back. What comes first and what it is about both draw on one list of open tickets in order
 * of urgency, and a section without items leaves no heading.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import type { ListedTicket } from './findings'
import { assistantTalk, brainstormTalk, foundBy, keyOf, look, say, wasAsked } from './talk'

interface SprintCommits {
  participants: { jiraUser: { displayName: string }; commitCount: number }[]
  unmatchedAuthors: { author: string; commitCount: number }[]
}

const ABOUT =
  /overview|progress|prioriti[sz]e|attention|ready to close|health check|risks|(in|for|current) the backlog|current backlog|backlog items|gaps in this sprint/i
const URGENCY = ['highest', 'high', 'medium', 'low', 'lowest']
const MOST = 50
const SHOWN = 5

/** How the tickets in view stand, what comes first, and what they are about. */
export function sumUp(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked) ?? brainstormTalk(asked)
  // A question that names a ticket, or is asked beside one, is left to the scripts after this one.
  if (!talk || keyOf(talk) || !ABOUT.test(talk.question)) return undefined
  if (!wasAsked(talk, 'list_tickets'))
    return look(
      ...['in_progress', 'todo', 'done'].map(statusCategory => ({
        name: 'list_tickets',
        arguments: { statusCategory, limit: MOST },
      })),
      ...(/^Sprint: /m.test(talk.system)
        ? [{ name: 'summarize_sprint_gitlab_commits', arguments: { includeUnmatchedAuthors: true } }]
        : []),
    )
  const tickets = foundBy<ListedTicket[]>(talk, 'list_tickets').flat()
  if (!tickets.length) return say('There are no tickets in view.')
  const inState = (category: string) => tickets.filter(({ statusCategory }) => statusCategory === category)
  // The sort is stable, so at equal priority work in progress stays ahead of what waits. A waiting
  // ticket of high priority (1) still comes before a medium one in progress (2).
  const urgent = [...inState('in_progress'), ...inState('todo')].sort((a, b) => urgencyOf(a) - urgencyOf(b))
  const review = inState('in_progress').filter(({ status }) => /review|test/i.test(status))
  // Without a sprint this tool was not asked, so the list is empty and its section falls away.
  const authors = foundBy<SprintCommits>(talk, 'summarize_sprint_gitlab_commits')
    .flatMap(({ participants, unmatchedAuthors }) => [
      ...participants.map(({ jiraUser, commitCount }) => ({ author: jiraUser.displayName, commitCount })),
      ...unmatchedAuthors,
    ])
    .filter(({ commitCount }) => commitCount)
    .sort((a, b) => b.commitCount - a.commitCount)
  return say(
    `**${count(inState('in_progress'))} tickets are in progress**, ${count(inState('todo'))} wait their turn, and ${count(inState('done'))} are done.`,
    ...section('What comes first', urgent.slice(0, SHOWN).map(describe)),
    ...section('Nearly done', review.slice(0, SHOWN).map(describe)),
    ...section(
      'Code of this sprint',
      authors.slice(0, SHOWN).map(({ author, commitCount }) => `${author}: ${commitCount} commits`),
    ),
    ...section('What it is about', themesOf(urgent)),
  )
}

/**
 * A list as long as the limit may have been cut off, so 50 tickets read as "50 or more" and 49 as
 * 49.
 */
const count = ({ length }: ListedTicket[]) => (length < MOST ? length : `${MOST} or more`)

/**
 * A lower number is more urgent. A ticket without a priority counts as medium, which is 2.
 */
const urgencyOf = ({ priority = 'medium' }: ListedTicket) => URGENCY.indexOf(priority)

const describe = ({ key, title, status, assignee, priority }: ListedTicket) =>
  `${key} ${title} (${[status, priority, assignee ?? 'nobody yet'].filter(Boolean).join(', ')})`

/** The labels that most tickets share. */
function themesOf(tickets: ListedTicket[]): string[] {
  const keysByLabel = new Map<string, string[]>()
  for (const { key, labels } of tickets)
    for (const label of labels) keysByLabel.set(label, [...(keysByLabel.get(label) ?? []), key])
  // A label on a single ticket is no theme. The keys keep the order of the tickets passed in, so
  // the most urgent are the ones shown.
  return [...keysByLabel]
    .filter(([, keys]) => keys.length > 1)
    .sort(([, a], [, b]) => b.length - a.length)
    .slice(0, SHOWN)
    .map(([label, keys]) => `${label}: ${keys.slice(0, SHOWN).join(', ')}`)
}

function section(heading: string, items: string[]): string[] {
  return items.length ? ['', `**${heading}**`, ...items.map(item => `- ${item}`)] : []
}
