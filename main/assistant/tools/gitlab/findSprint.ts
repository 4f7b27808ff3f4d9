import type { Sprint } from '../../../../shared/jira/jiraProjects'
import { listSprintsFromDb } from '../../../store/jira/sprints'
import type { AgentContext } from '../../context/agentContext'

const MOST_LISTED = 10

/**
 * The sprint that a model means by an id or by a name, which is all that it reads of most sprints. When it names none,
 * that is the sprint which the talk is about.
 */
export function findSprint({ scope, sprint, ticketScope }: AgentContext, asked?: string): Sprint {
  if (!asked) {
    if (scope.type === 'sprint' && sprint) return sprint
    throw new Error('Pass a sprintId or select a sprint scope before summarizing sprint GitLab commits.')
  }
  const sprints = listSprintsFromDb(ticketScope.connectionId)
  const namesakes = sprints.filter(({ name }) => name.toLowerCase() === asked.toLowerCase())
  const inProject = namesakes.filter(({ projectId }) => projectId === ticketScope.projectId)
  const meant = inProject.length ? inProject : namesakes
  const found = sprints.find(({ id }) => id === asked) ?? (meant.length === 1 ? meant[0] : undefined)
  if (found) return found
  if (meant.length)
    throw new Error(`Several sprints are called "${asked}". Pass an id: ${list(meant, 'id')}.`)
  const latest = sprints.toSorted((a, b) => (b.startsAt ?? '').localeCompare(a.startsAt ?? ''))
  throw new Error(`Sprint not found in the local cache: ${asked}. The latest are: ${list(latest, 'name')}.`)
}

function list(sprints: readonly Sprint[], field: 'id' | 'name'): string {
  return (
    sprints
      .slice(0, MOST_LISTED)
      .map(sprint => sprint[field])
      .join(', ') || 'none'
  )
}
