/*
 * Answers a question about stuck work over several rounds and keeps no state of its own. Each call
 * reads from the conversation which tools were already asked, and returns either the next tool
 * calls or the finished text. The rounds lead from the tickets in progress to their histories,
 * then to details and merge requests of those that lie longest, and describe turns these into a
 * table. A question without one of the trigger words yields undefined.
 */
import { DAY_MS } from '../../../shared/dayMs'
import type { ChatBody, Spoken } from '../../gateway/gateway'
import {
  inDays,
  type ListedTicket,
  type TicketDetails,
  type TicketHistory,
  type TicketRequests,
} from './findings'
import { assistantTalk, firstSentence, foundBy, look, say, type Talk, wasAsked } from './talk'

const MOST_CALLS = 12
const SHOWN = 3

/** Looks at what is in progress, how long each ticket has lain there, and then at those that lie longest. */
export function tellWhatIsStuck(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  if (!talk || !/stuck|blocked|waiting|stalled|hanging/i.test(talk.question)) return undefined
  if (!wasAsked(talk, 'list_tickets'))
    return look(
      { name: 'list_tickets', arguments: { statusCategory: 'in_progress', limit: 50 } },
      { name: 'query_ticket_flow', arguments: { since: new Date(Date.now() - 14 * DAY_MS).toISOString() } },
    )
  const listed = foundBy<ListedTicket[]>(talk, 'list_tickets').flat()
  const inSprint = listed.filter(({ sprint }) => sprint)
  // Tickets in a sprint are preferred; the whole list serves only when none has a sprint. The cut
  // bounds the next round, which makes one history call for each candidate.
  const candidates = (inSprint.length ? inSprint : listed).slice(0, MOST_CALLS)
  if (!candidates.length) return say('Nothing is in progress here, so nothing can be stuck.')
  if (!wasAsked(talk, 'get_ticket_history'))
    return look(
      ...candidates.map(({ key }) => ({ name: 'get_ticket_history', arguments: { ticketRef: key } })),
    )
  // The last event counts as the latest move, so events must come oldest first. Without events the
  // date is NaN, every comparison with it is false, and the ticket drops out. With last moves 5
  // days, 12 hours and 3 days ago, the second is dropped and 5 comes before 3.
  const longest = foundBy<TicketHistory>(talk, 'get_ticket_history')
    .map(({ ticket, events }) => ({ key: ticket.key, moved: Date.parse(events.at(-1)?.createdAt ?? '') }))
    .filter(({ moved }) => moved < Date.now() - DAY_MS)
    .sort((a, b) => a.moved - b.moved)
    .slice(0, SHOWN)
  if (!longest.length) return say('Nothing is stuck: everything in progress has moved since yesterday.')
  if (!wasAsked(talk, 'get_ticket'))
    return look(
      ...longest.flatMap(({ key }) => [
        { name: 'get_ticket', arguments: { ticketRef: key, includeComments: true } },
        { name: 'list_mrs_for_ticket', arguments: { ticketKey: key } },
      ]),
    )
  return describe(talk, longest)
}

/**
 * The caller has already returned when longest is empty, but first! also needs the details of at
 * least one ticket to be found.
 */
function describe(talk: Talk, longest: { key: string; moved: number }[]): string {
  const details = foundBy<TicketDetails>(talk, 'get_ticket')
  const requests = foundBy<TicketRequests>(talk, 'list_mrs_for_ticket')
  const stuck = longest.flatMap(({ key, moved }) => {
    const found = details.find(({ ticket }) => ticket.key === key)
    const request = requests
      .find(({ ticket }) => ticket.key === key)
      ?.mergeRequests.find(({ state }) => state === 'opened')
    // The empty array drops a ticket without details. Only moves more than a day old get here, so
    // days is at least 1; 2.6 days become 3.
    return found ? [{ ...found, request, days: Math.round((Date.now() - moved) / DAY_MS) }] : []
  })
  const [first] = stuck
  return say(
    `${first!.ticket.key} **has waited longest**: ${inDays(first!.days)} in "${first!.ticket.status.name}". These tickets have not moved for a while:`,
    '',
    '| Ticket | Status | Not moved for | With | Merge request |',
    '| --- | --- | --- | --- | --- |',
    ...stuck.map(({ ticket, days, request }) => {
      const { key, status, assignee } = ticket
      const code = request ? `[!${request.iid}](${request.url}), open` : 'none open'
      return `| ${key} | ${status.name} | ${inDays(days)} | ${assignee?.displayName ?? 'nobody'} | ${code} |`
    }),
    '',
    ...stuck.map(({ ticket, comments = [] }) => {
      const last = comments.at(-1)
      const word = last ? `${last.author} wrote last: "${firstSentence(last.body)}"` : 'Nobody has said why.'
      return `- ${ticket.key} ${ticket.title}. ${word}`
    }),
    '',
    `I would ask ${first!.ticket.assignee?.displayName ?? 'the team'} today whether ${first!.ticket.key} still belongs in this sprint.`,
  )
}
