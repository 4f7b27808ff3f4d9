/*
 * Describes a sprint in one line and adds up the story points of tickets.
 */
import type { Sprint } from '../../shared/jira/jiraProjects'
import type { Ticket } from '../../shared/jira/jiraTickets'
import { formatDate } from './formatDate'

/** What a sprint is for and when it runs, in a line. */
export function formatSprintSummary(sprint: Sprint | undefined): string {
  if (!sprint) return 'Run Sync Jira to load active and future sprints.'
  // A time that is missing or can't be parsed drops out, so a sprint with only a start shows one
  // date and no dash.
  const dates = [sprint.startsAt, sprint.endsAt]
    .map(time => time && formatDate(time))
    .filter(Boolean)
    .join(' - ')
  const goal = sprint.goal?.trim()
  if (goal) return dates ? `${goal} (${dates})` : goal
  return dates || `${sprint.state.charAt(0).toUpperCase()}${sprint.state.slice(1)} sprint from Jira.`
}

export function storyPointsOf({ customFields: { storyPoints } }: Ticket): number {
  // Text such as "5" counts as 0, so the sum can't turn into joined text.
  return typeof storyPoints === 'number' ? storyPoints : 0
}

export function sumStoryPoints(tickets: readonly Ticket[]): number {
  return tickets.reduce((sum, ticket) => sum + storyPointsOf(ticket), 0)
}
