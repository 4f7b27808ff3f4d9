import { DAY_MS } from '../../../shared/dayMs'
import type { Sprint } from '../../../shared/jira/jiraProjects'

const RECENT_CLOSED_SPRINT_WINDOW_MS = 45 * DAY_MS

/**
 * The sprints that matter now: open ones, and those that have ended lately. A closed one without an end doesn't count.
 */
export function selectSprintsForIssueSync(sprints: readonly Sprint[], now = Date.now()): Sprint[] {
  return sprints.filter(
    ({ state, endsAt }) =>
      state !== 'closed' || (endsAt && Date.parse(endsAt) >= now - RECENT_CLOSED_SPRINT_WINDOW_MS),
  )
}
