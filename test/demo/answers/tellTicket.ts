/*
 * Reports on one ticket from four tool calls that are made together in the first pass. The second
 * pass needs the ticket itself and does without the rest: a failed history, commit or request
 * lookup just leaves its list empty. The last line weighs status against code, through judgeDone
 * or judgeOpen.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import {
  daysSince,
  type FoundCommit,
  inDays,
  type TicketDetails,
  type TicketHistory,
  type TicketRequests,
} from './findings'
import { assistantTalk, firstSentence, foundBy, keyOf, look, say, wasAsked } from './talk'

const SHOWN = 4
const STUCK_DAYS = 3

/** Where one ticket is: what its status says, what its code says, and what people say. */
export function tellTicket(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  // Undefined both when this is no talk with the assistant and when no ticket is named, so one
  // check covers the two.
  const key = talk && keyOf(talk)
  if (!key) return undefined
  if (!wasAsked(talk, 'get_ticket'))
    return look(
      { name: 'get_ticket', arguments: { ticketRef: key, includeComments: true } },
      { name: 'get_ticket_history', arguments: { ticketRef: key } },
      { name: 'list_commits_for_ticket', arguments: { ticketKey: key } },
      { name: 'list_mrs_for_ticket', arguments: { ticketKey: key } },
    )
  const [details] = foundBy<TicketDetails>(talk, 'get_ticket')
  if (!details) return say(`I can't find ${key} in what we are looking at.`)
  const { ticket, comments = [] } = details
  const events = foundBy<TicketHistory>(talk, 'get_ticket_history').flatMap(found => found.events)
  const commits = foundBy<FoundCommit[]>(talk, 'list_commits_for_ticket').flat()
  const requests = foundBy<TicketRequests>(talk, 'list_mrs_for_ticket').flatMap(found => found.mergeRequests)
  // Taken for the latest move, which holds as long as the history comes oldest first.
  const lastMove = events.at(-1)
  const days = lastMove && daysSince(lastMove.createdAt)
  // Compared with undefined because 0 is a real answer: a ticket moved today gets "for 0 days",
  // one without history gets nothing.
  const since = days === undefined ? '' : `, for ${inDays(days)}`
  const person = ticket.assignee?.displayName ?? 'the team'
  const open = requests.find(({ state }) => state === 'opened')
  return say(
    `${ticket.key} **${ticket.title}** is in "${ticket.status.name}"${since}, with ${ticket.assignee?.displayName ?? 'nobody yet'}.`,
    ...section(
      'How it got there',
      events.slice(-SHOWN).map(({ createdAt, toStatus, actor = 'Somebody' }) => {
        return `${actor} moved it to "${toStatus}" ${inDays(daysSince(createdAt))} ago`
      }),
    ),
    ...section(
      'Code',
      [
        ...commits.slice(0, SHOWN).map(({ sha, title, author }) => `${sha} ${title} (${author})`),
        ...requests.map(({ iid, url, title, state }) => `[!${iid}](${url}) ${title}: ${state}`),
      ],
      'No commits or merge requests name it.',
    ),
    ...section(
      'What people say',
      comments.slice(-SHOWN).map(({ author, body }) => `**${author}:** ${firstSentence(body)}`),
      'Nobody has written anything yet.',
    ),
    '',
    ticket.status.name === 'Done'
      ? judgeDone(person, commits.length + requests.length > 0, open?.iid)
      : judgeOpen(person, days, open?.iid),
  )
}

/**
 * The order counts: an open request outweighs everything, and missing code is asked about only
 * when there is neither a commit nor a request.
 */
function judgeDone(person: string, hasCode: boolean, openRequest?: number): string {
  if (openRequest) return `It is called done while !${openRequest} is still open: somebody should look.`
  if (!hasCode) return `It is called done, and no code names it. I would ask ${person} whether it needed any.`
  return 'What its status says fits its code.'
}

/**
 * A ticket without history passes no days and counts as 0, so it is not called stuck.
 */
function judgeOpen(person: string, days = 0, openRequest?: number): string {
  // Three days are enough, and daysSince rounds, so two and a half days already count.
  if (days >= STUCK_DAYS)
    return openRequest
      ? `!${openRequest} is still open after ${inDays(days)}: I would ask for its review today.`
      : `It has not moved for ${inDays(days)}: I would ask ${person} today what is in the way.`
  return `What its status says fits its code.${openRequest ? ' Next comes the review.' : ''}`
}

/**
 * An empty section shows its heading with the substitute text, or nothing at all if none was
 * given, as with the history.
 */
function section(heading: string, items: string[], otherwise?: string): string[] {
  if (items.length) return ['', `**${heading}**`, ...items.map(item => `- ${item}`)]
  return otherwise ? ['', `**${heading}:** ${otherwise}`] : []
}
