import type { ContributionTicket, SprintContributionReport } from './contributionReport'

export interface ContributionFilters {
  query: string
  /** An empty category or outcome leaves out no ticket. */
  category: string
  outcome: string
}

/**
 * Keeps the tickets that match, and the contributors who have any. For a contributor whose name matches the query, all
 * tickets do.
 */
export function filterSprintContributionReport(
  report: SprintContributionReport,
  { query, category, outcome }: ContributionFilters,
): SprintContributionReport {
  const wanted = query.trim().toLowerCase()
  const contributors = report.contributors
    .map(contributor => {
      const nameMatches = contributor.displayName.toLowerCase().includes(wanted)
      const tickets = contributor.tickets.filter(
        ticket =>
          (nameMatches || `${ticket.key}\n${ticket.description}`.toLowerCase().includes(wanted)) &&
          (!category || ticket.category === category) &&
          (!outcome || ticket.outcome === outcome),
      )
      return { ...contributor, tickets }
    })
    .filter(({ tickets }) => tickets.length > 0)
  return { ...report, contributors }
}

export function listContributionCategories(report: SprintContributionReport): string[] {
  return listDistinct(report, ({ category }) => category)
}

export function listContributionOutcomes(report: SprintContributionReport): string[] {
  return listDistinct(report, ({ outcome }) => outcome)
}

function listDistinct(
  { contributors }: SprintContributionReport,
  read: (ticket: ContributionTicket) => string,
): string[] {
  return [...new Set(contributors.flatMap(({ tickets }) => tickets.map(read)))].sort()
}

/** The report about the chosen contributors. It names those who are left out, so that nobody takes it for the whole. */
export function reportWithSelectedContributors(
  report: SprintContributionReport,
  contributorIds: readonly string[],
): SprintContributionReport {
  const chosen = new Set(contributorIds)
  const contributors = report.contributors.filter(({ id }) => chosen.has(id))
  const left = report.contributors.filter(({ id }) => !chosen.has(id))
  if (left.length === 0) return report
  const names = left.map(({ displayName }) => displayName).join(', ')
  const exclusion = `${left.length} contributors were intentionally excluded from this generated report: ${names}.`
  return { ...report, contributors, openItems: [...report.openItems, exclusion] }
}

export function outcomeClass(outcome: string): 'done' | 'other' | 'in-progress' {
  const text = outcome.toLowerCase()
  if (/done|fixed/.test(text)) return 'done'
  return /duplicate|cannot|won/.test(text) ? 'other' : 'in-progress'
}
