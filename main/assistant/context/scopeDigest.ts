import {
  countTicketsByStatusCategoryForScope,
  listAttentionTicketsForScope,
} from '../../store/jira/ticketQueries'
import type { AgentContext } from './agentContext'

const CATEGORIES = ['todo', 'in_progress', 'done', 'other'] as const

/** How the scope's tickets stand, and which of them want a look. */
export function buildScopeDigest({ ticketScope, ticketCount }: AgentContext): string[] {
  if (!ticketCount) return []
  const counts = countTicketsByStatusCategoryForScope(ticketScope)
  const breakdown = CATEGORIES.filter(category => counts.get(category)).map(
    category => `${category} ${counts.get(category)}`,
  )
  const attention = listAttentionTicketsForScope(ticketScope).map(
    ({ key, title, status, priority }) =>
      `- ${key}: ${title} [${status.name}${priority ? `, ${priority}` : ''}]`,
  )
  return [
    ...(breakdown.length ? [`Status breakdown: ${breakdown.join(' · ')}`] : []),
    ...(attention.length ? ['', 'Needs attention (high priority or in progress):', ...attention] : []),
  ]
}
