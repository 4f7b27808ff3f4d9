/*
 * Answers a request for standup briefs by turning each person's block of facts into two sentences
 * under their name. Any other request gets undefined.
 */
import type { ChatBody } from '../../gateway/gateway'

/** Two lines a person for the morning, from the facts that the request brings along. */
export function briefTeam({ messages }: ChatBody): string | undefined {
  const [system, facts] = messages
  if (!String(system?.content).startsWith('You write short standup briefs')) return undefined
  // What stands before the first heading belongs to nobody and is dropped.
  const people = String(facts?.content).split(/^### /m).slice(1)
  return people.map(person => `### ${describe(person.trim())}`).join('\n\n')
}

function describe(person: string): string {
  // A value of "none" counts the same as a missing line.
  const fact = (label: string) => {
    const [, value] = new RegExp(`^${label}: (.+)$`, 'm').exec(person) ?? []
    return value === 'none' ? undefined : value
  }
  const [name] = person.split('\n')
  const commits = Number(fact('Commits yesterday') ?? 0)
  // Up to three tickets are named as touched. A blocker goes before the first ticket in the plan
  // for today.
  const [first, ...others] = fact('Tickets touched')?.split(', ') ?? []
  const [stuck] = fact('Blockers')?.split(' ') ?? []
  const written = commits ? `Wrote ${commits} ${commits === 1 ? 'commit' : 'commits'}` : 'Wrote no code'
  const touched = first ? `, and worked on ${[first, ...others].slice(0, 3).join(', ')}` : ''
  return [
    name,
    `${written} yesterday${touched}.`,
    `Today: ${stuck ? `get ${stuck} moving again` : first ? `on with ${first}` : 'free for something new'}.`,
  ].join('\n')
}
