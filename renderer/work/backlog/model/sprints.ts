import type { Sprint } from '../../../../shared/jira/jiraProjects'
import { formatDate } from '../../../model/formatDate'
import { parseTime } from '../../../model/parseTime'

const sprintStateOrder: Record<Sprint['state'], number> = { active: 0, future: 1, closed: 2 }

/** The running sprint first, then the next ones; those without a date come last among their like. */
export function compareSprints(a: Sprint, b: Sprint): number {
  const [startA, startB] = [a, b].map(({ startsAt }) => parseTime(startsAt) ?? Number.MAX_VALUE)
  return (
    sprintStateOrder[a.state] - sprintStateOrder[b.state] || startA! - startB! || a.name.localeCompare(b.name)
  )
}

/** When it runs and what for, as far as Jira says. */
export function formatSprintSubtitle({ startsAt, endsAt, goal }: Sprint): string | undefined {
  const [start, end] = [startsAt, endsAt].map(time => time && formatDate(time))
  const dates = start && end ? `${start} – ${end}` : start ? `Starts ${start}` : end && `Ends ${end}`
  return [dates, goal].filter(Boolean).join(' · ') || undefined
}
