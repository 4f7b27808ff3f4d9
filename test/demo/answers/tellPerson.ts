/*
 * Answers one fixed form of question about a person's load. The first pass asks for the activity
 * of two weeks and the tickets in progress together, and the second prints both with a verdict on
 * the number of tickets.
 */
import { DAY_MS } from '../../../shared/dayMs'
import type { ChatBody, Spoken } from '../../gateway/gateway'
import type { ListedTicket } from './findings'
import { assistantTalk, foundBy, look, say, wasAsked } from './talk'

interface Activity {
  ticketsCompleted: number
  commitCount: number
  mergedMrCount: number
}

const FORTNIGHT = 14 * DAY_MS
/**
 * Has to be exceeded: three tickets pass as a normal load, four bring the advice to let some wait.
 */
const MANY = 3

/** What one person carries, and what they finished lately. */
export function tellPerson(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  // The name is what stands between "for" and the first colon.
  const [, name] = /^Investigate contributor load for ([^:]+):/.exec(talk?.question ?? '') ?? []
  if (!talk || !name) return undefined
  if (!wasAsked(talk, 'get_person_activity')) {
    const since = new Date(Date.now() - FORTNIGHT).toISOString()
    return look(
      { name: 'get_person_activity', arguments: { nameOrEmail: name, since } },
      { name: 'list_tickets', arguments: { assigneeContains: name, statusCategory: 'in_progress' } },
    )
  }
  const [activity] = foundBy<Activity>(talk, 'get_person_activity')
  const tickets = foundBy<ListedTicket[]>(talk, 'list_tickets').flat()
  // If the tool failed, there is no activity and the counts read as 0.
  const { ticketsCompleted = 0, commitCount = 0, mergedMrCount = 0 } = activity ?? {}
  return say(
    `**${name}** finished ${ticketsCompleted} tickets in the last two weeks, with ${commitCount} commits and ${mergedMrCount} merged requests.`,
    '',
    ...(tickets.length ? ['**In progress now**'] : ['Nothing is in progress with them now.']),
    ...tickets.map(({ key, title, status }) => `- ${key} ${title} (${status})`),
    '',
    tickets.length > MANY
      ? `${tickets.length} things at once are many. I would ask which of them can wait.`
      : 'That is a load that one person can carry.',
  )
}
