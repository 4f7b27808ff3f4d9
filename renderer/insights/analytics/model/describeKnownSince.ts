import type { AnalyticsQueryResult } from '../../../../shared/insights/analytics'

const day = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' })

/** From which days on there are figures, where the window begins earlier. */
export function describeKnownSince({
  commitsKnownSince: commits,
  ticketsKnownSince: tickets,
}: Pick<AnalyticsQueryResult, 'commitsKnownSince' | 'ticketsKnownSince'>): string | undefined {
  if (!commits && !tickets) return undefined
  const begins = [
    commits && `on ${day.format(new Date(commits))} for commits`,
    tickets && `on ${day.format(new Date(tickets))} for tickets`,
  ]
  return `Figures begin ${begins.filter(Boolean).join(' and ')}.`
}
