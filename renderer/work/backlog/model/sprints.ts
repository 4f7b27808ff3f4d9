import type { Sprint } from '../../../../shared/jira/jiraProjects'
import { formatDate } from '../../../model/formatDate'
import { parseTime } from '../../../model/parseTime'

const sprintStateOrder: Record<Sprint['state'], number> = { active: 0, future: 1, closed: 2 }

/** The running sprint first, then the next ones. Among those of one state, sprints without a date come last. */
export function compareSprints(a: Sprint, b: Sprint): number {
  return (
    sprintStateOrder[a.state] - sprintStateOrder[b.state] ||
    startOf(a) - startOf(b) ||
    a.name.localeCompare(b.name)
  )
}

function startOf({ startsAt }: Sprint): number {
  return parseTime(startsAt) ?? Number.MAX_VALUE
}

/** The sprint's dates and its goal, as far as Jira tells them. */
export function formatSprintSubtitle({ startsAt, endsAt, goal }: Sprint): string | undefined {
  return [formatDates(startsAt, endsAt), goal].filter(Boolean).join(' · ') || undefined
}

function formatDates(startsAt: string | undefined, endsAt: string | undefined): string | undefined {
  if (startsAt && endsAt) return `${formatDate(startsAt)} – ${formatDate(endsAt)}`
  if (startsAt) return `Starts ${formatDate(startsAt)}`
  return endsAt && `Ends ${formatDate(endsAt)}`
}
