import type { Sprint } from '../../shared/jira/jiraProjects'
import { parseTime } from './parseTime'

/** Jira leaves a sprint active until someone completes it, however long ago it ended. */
export function isSprintCurrentlyActive(sprint: Sprint, now = Date.now()): boolean {
  const startsAt = parseTime(sprint.startsAt) ?? now
  const endsAt = parseTime(sprint.endsAt) ?? now
  return sprint.state === 'active' && startsAt <= now && endsAt >= now
}

/** The sprint that runs now, else the next one. */
export function pickActiveSprint(sprints: Sprint[], now = Date.now()): Sprint | undefined {
  const current = sprints.filter(sprint => isSprintCurrentlyActive(sprint, now))
  const next = sprints.filter(sprint => sprint.state === 'future')
  return (
    current.toSorted((a, b) => startOf(b, 0) - startOf(a, 0))[0] ??
    next.toSorted((a, b) => startOf(a, Number.MAX_VALUE) - startOf(b, Number.MAX_VALUE))[0]
  )
}

function startOf(sprint: Sprint, undated: number): number {
  return parseTime(sprint.startsAt) ?? undated
}
