/*
 * Turns words that Jira uses into the smaller sets that the app's types allow. A missing or
 * unknown word gets a fallback instead of an error.
 */
import type { Board, Sprint } from '../../../shared/jira/jiraProjects'
import type { StatusCategory } from '../../../shared/jira/jiraTickets'

export function normalizeStatusCategory(key: string | undefined): StatusCategory {
  if (key === 'new') return 'todo'
  if (key === 'indeterminate') return 'in_progress'
  return key === 'done' ? 'done' : 'other'
}

export function normalizeBoardType(value: string | undefined): Board['type'] {
  return oneOf(['scrum', 'kanban', 'simple'], value) ?? 'unknown'
}

export function normalizeSprintState(value: string | undefined): Sprint['state'] {
  return oneOf(['active', 'closed'], value) ?? 'future'
}

function oneOf<const Word extends string>(
  words: readonly Word[],
  value: string | undefined,
): Word | undefined {
  // The match is exact: 'Active' finds nothing, so such a sprint would count as 'future'.
  return words.find(word => word === value)
}
