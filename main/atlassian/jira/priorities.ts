import type { TicketPriority } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { isJiraTranslated } from './account'
import type { JiraPriority } from './replies'

/** Jira's own priorities have these ids on every site. */
const KNOWN: Record<string, TicketPriority> = {
  '1': 'highest',
  '2': 'high',
  '3': 'medium',
  '4': 'low',
  '5': 'lowest',
}

type MaybePriority = JiraPriority | null | undefined

/**
 * Finds out which of Jira's own five priorities this is. Sites may have others, which aren't known here. Where Jira
 * names them in another language than English, they are known by their ids.
 */
export function normalizePriority(priority: MaybePriority, isTranslated = false): TicketPriority | undefined {
  const name = priority?.name?.toLowerCase()
  return Object.values(KNOWN).find(known => known === name) ?? (isTranslated ? byId(priority) : undefined)
}

function byId(priority: MaybePriority): TicketPriority | undefined {
  return KNOWN[priority?.id ?? '']
}

/** Whether Jira names its own priorities in another language. The account is asked for only where that matters. */
export async function arePrioritiesTranslated(
  site: Site,
  priorities: readonly MaybePriority[],
): Promise<boolean> {
  const isUnclear = priorities.some(priority => !normalizePriority(priority) && byId(priority))
  return isUnclear && isJiraTranslated(site)
}
