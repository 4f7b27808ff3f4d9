import type { AnalyticsQueryResult } from '../../../shared/insights/analytics'
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { assistantTalk, foundBy, look, say, type Talk, wasAsked } from './talk'

type Load = AnalyticsQueryResult['contributorLoad'][number]

const MOST_PEOPLE = 10
const TICKET_COLUMNS = [
  { heading: 'Tickets done', field: 'completedTickets' },
  { heading: 'In progress', field: 'activeTickets' },
] as const
const COLUMNS = [
  ...TICKET_COLUMNS,
  { heading: 'Commits', field: 'commits' },
  { heading: 'Lines changed', field: 'linesChanged' },
] as const

/** The space that the question names, or else the one that it is asked in. */
function spaceOf({ question, system }: Talk): string | undefined {
  const named = /; Jira: (?:(\w+) ·)?/.exec(question)
  return named ? named[1] : /^Project: (\w+) —/m.exec(system)?.[1]
}

/**
 * Who finished what in the time that was asked about, or in a week, by the same numbers as the analytics. A space has
 * the people with tickets in it: which commits are its own, nothing tells.
 */
export function tellTeam(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  if (!talk || !/most active|team activity/i.test(talk.question)) return undefined
  const [, count = '7', unit = 'days'] = /last (\d+) (hours|days)/i.exec(talk.question) ?? []
  const jiraProjectId = spaceOf(talk)
  const period = `the last ${count} ${unit}${jiraProjectId ? ` in ${jiraProjectId}` : ''}`
  if (!wasAsked(talk, 'query_team_analytics'))
    return look({ name: 'query_team_analytics', arguments: { timeScope: count + unit[0], jiraProjectId } })
  const [result] = foundBy<AnalyticsQueryResult>(talk, 'query_team_analytics')
  const people = joinNamesakes(result?.contributorLoad ?? [])
    .filter(({ isBot }) => !isBot)
    .filter(({ completedTickets, activeTickets }) => !jiraProjectId || completedTickets + activeTickets > 0)
    .sort((a, b) => b.completedTickets - a.completedTickets || b.commits - a.commits)
    .slice(0, MOST_PEOPLE)
  const [first] = people
  if (!first) return say(`Nobody has finished or written anything in ${period}.`)
  const columns = jiraProjectId ? TICKET_COLUMNS : COLUMNS
  const stuck = people.filter(({ stuckTickets }) => stuckTickets)
  return say(
    `**${first.displayName}** finished most in ${period}.`,
    '',
    `| Person | ${columns.map(({ heading }) => heading).join(' | ')} |`,
    `| --- | ${columns.map(() => '---:').join(' | ')} |`,
    ...people.map(row => `| ${row.displayName} | ${columns.map(({ field }) => row[field]).join(' | ')} |`),
    '',
    stuck.length
      ? `Something lies still with ${stuck.map(({ displayName }) => displayName).join(', ')}: that is where I would ask first.`
      : 'Nothing lies still with anybody.',
  )
}

/** Whoever isn't matched between Jira and GitLab yet has two rows. */
function joinNamesakes(rows: Load[]): Load[] {
  const byName = new Map<string, Load>()
  for (const row of rows) {
    const known = byName.get(row.displayName)
    byName.set(row.displayName, {
      ...row,
      completedTickets: row.completedTickets + (known?.completedTickets ?? 0),
      activeTickets: row.activeTickets + (known?.activeTickets ?? 0),
      stuckTickets: row.stuckTickets + (known?.stuckTickets ?? 0),
      commits: row.commits + (known?.commits ?? 0),
      linesChanged: row.linesChanged + (known?.linesChanged ?? 0),
    })
  }
  return [...byName.values()]
}
