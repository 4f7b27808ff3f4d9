import type { AnalyticsQueryResult } from '../../../../shared/insights/analytics'

const day = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' })

/** Says from which days on there are figures; nothing when the whole window has figures. */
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
