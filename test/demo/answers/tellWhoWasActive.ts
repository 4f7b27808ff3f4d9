/*
 * Answers who was most active by going through the conversation in rounds: first it asks for
 * tickets, then for the activity of each assignee found there, and at last it ranks the people in
 * a table. What was already asked is read from the conversation, so every call starts from the top
 * and recomputes the names.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import type { ListedTicket } from './findings'
import { assistantTalk, foundBy, look, say, wasAsked } from './talk'

interface Activity {
  jiraUser?: { displayName: string }
  ticketsCompleted: number
  commitCount: number
  linesAdded?: number
  mergedMrCount: number
}

const WEEK = 7 * 86_400_000
const MOST_PEOPLE = 8

/** Asks for the week of each person who has tickets. */
export function tellWhoWasActive(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  if (!talk || !/\b(most active|who (did|worked|was))\b/i.test(talk.question)) return undefined
  if (!wasAsked(talk, 'list_tickets')) return look({ name: 'list_tickets', arguments: { limit: 50 } })
  const listed = foundBy<ListedTicket[]>(talk, 'list_tickets').flat()
  // Tickets without an assignee add nothing, and the Set keeps the first mention of each name:
  // Ann, nobody, Ben, Ann gives Ann, Ben. The cut bounds the number of activity calls.
  const names = [...new Set(listed.flatMap(({ assignee }) => assignee ?? []))].slice(0, MOST_PEOPLE)
  if (!names.length) return say('Nobody has a ticket here.')
  // Keeps the first ten characters, the date in UTC: on 2026-03-09 this gives 2026-03-02.
  const since = new Date(Date.now() - WEEK).toISOString().slice(0, 'yyyy-mm-dd'.length)
  if (!wasAsked(talk, 'get_person_activity'))
    return look(
      ...names.map(nameOrEmail => ({ name: 'get_person_activity', arguments: { nameOrEmail, since } })),
    )
  // Commits decide only between equal numbers of tickets, where the first difference is 0: 5
  // tickets with 9 commits stand before 5 with 3.
  const people = foundBy<Activity>(talk, 'get_person_activity').sort(
    (a, b) => b.ticketsCompleted - a.ticketsCompleted || b.commitCount - a.commitCount,
  )
  return say(
    `**${people[0]?.jiraUser?.displayName ?? 'Nobody'}** finished most in the last seven days.`,
    '',
    '| Person | Tickets done | Commits | Lines added | Merged |',
    '| --- | ---: | ---: | ---: | ---: |',
    ...people.map(({ jiraUser, ticketsCompleted, commitCount, linesAdded = 0, mergedMrCount }) => {
      return `| ${jiraUser?.displayName} | ${ticketsCompleted} | ${commitCount} | ${linesAdded} | ${mergedMrCount} |`
    }),
    '',
    'Numbers say who finished what, not who helped whom.',
  )
}
