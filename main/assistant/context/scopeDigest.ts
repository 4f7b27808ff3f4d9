import { listTicketsMovedOn } from '../../store/insights/sprintTickets'
import {
  countTicketsByStatusCategoryForScope,
  listAttentionTicketsForScope,
} from '../../store/jira/ticketQueries'
import type { AgentContext } from './agentContext'

const MOST_LISTED = 20

const CATEGORIES = ['todo', 'in_progress', 'done', 'other'] as const

/** How the scope's tickets stand, and which of them want a look. */
export function buildScopeDigest({ ticketScope, ticketCount, sprint }: AgentContext): string[] {
  const movedOn = sprint ? describeMovedOn(sprint.id) : []
  if (!ticketCount) return movedOn
  const counts = countTicketsByStatusCategoryForScope(ticketScope)
  const breakdown = CATEGORIES.filter(category => counts.get(category)).map(
    category => `${category} ${counts.get(category)}`,
  )
  const attention = listAttentionTicketsForScope(ticketScope).map(
    ({ key, title, status, priority }) =>
      `- ${key}: ${title} [${status.name}${priority ? `, ${priority}` : ''}]`,
  )
  return [
    ...movedOn,
    ...(breakdown.length ? [`Status breakdown: ${breakdown.join(' · ')}`] : []),
    ...(attention.length ? ['', 'Needs attention (high priority or in progress):', ...attention] : []),
  ]
}

/** Names the tickets that left the sprint unfinished: a closed sprint would look as if all had been finished. */
function describeMovedOn(sprintId: string): string[] {
  const keys = listTicketsMovedOn(sprintId).map(({ key }) => key)
  if (!keys.length) return []
  const more = keys.length > MOST_LISTED ? ', …' : ''
  return [
    `Moved on from this sprint unfinished: ${keys.length} (${keys.slice(0, MOST_LISTED).join(', ')}${more})`,
  ]
}
