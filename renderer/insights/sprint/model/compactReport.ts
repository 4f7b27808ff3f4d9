/*
 * Boils a contribution report down to a small digest and writes it as JSON behind fixed
 * instructions, within a maximum length. Lists and texts are shortened first; if the prompt is
 * still too long, a second and tighter round follows, and a plain cut comes last. The totals are
 * counted before anything is left out.
 */
import { cutText } from '../../../../shared/text/cutText'
import type { ContributionTicket, SprintContributionReport } from './contributionReport'

/**
 * Counted in characters of the whole prompt, instructions included.
 */
const LONGEST_PROMPT = 7600
const MOST_CONTRIBUTORS = 15
const FEWER_CONTRIBUTORS = 10

const INSTRUCTIONS = [
  'Generate a concise executive sprint report from this compact QuartzMill sprint contribution digest.',
  'Use markdown with headings and bullets.',
  'Include: executive summary, key themes, contributor highlights, completed outcomes, and open items/gaps.',
  'Use only the provided digest. Do not ask for more data.',
].join('\n')

export type CompactReport = ReturnType<typeof buildCompactSprintAiReport>

/** Shortens a contribution report to what a model needs of it. */
export function buildCompactSprintAiReport(report: SprintContributionReport) {
  const { contributors } = report
  // Taken from all contributors, including those omitted below, so the totals and counts can
  // exceed what the listed people add up to. A ticket listed under two contributors counts twice.
  const tickets = contributors.flatMap(contributor => contributor.tickets)
  return {
    sprint: report.sprintName,
    deterministicSummary: truncateForPrompt(report.executiveSummary, 350),
    openItems: report.openItems.slice(0, 6).map(item => truncateForPrompt(item, 180)),
    totalTickets: tickets.length,
    contributorCount: contributors.length,
    omittedContributorCount: Math.max(0, contributors.length - MOST_CONTRIBUTORS),
    categoryCounts: countBy(tickets, 'category'),
    outcomeCounts: countBy(tickets, 'outcome'),
    contributors: contributors.slice(0, MOST_CONTRIBUTORS).map(contributor => ({
      name: contributor.displayName,
      ticketCount: contributor.tickets.length,
      impactSummary: truncateForPrompt(contributor.impactSummary, 180),
      categories: countBy(contributor.tickets, 'category'),
      outcomes: countBy(contributor.tickets, 'outcome'),
      examples: contributor.tickets.slice(0, 4).map(({ key, description, category, outcome }) => ({
        key,
        description: truncateForPrompt(description, 120),
        category,
        outcome,
      })),
    })),
  }
}

export function buildSprintAiPrompt(digest: CompactReport): string {
  const whole = writePrompt(digest)
  if (whole.length <= LONGEST_PROMPT) return whole
  // The omitted count is worked out anew from `contributorCount`, because the digest's own list is
  // already cut. With 22 contributors the first digest lists 15 and omits 7; this one lists 10 and
  // omits 12.
  const shorter: CompactReport = {
    ...digest,
    omittedContributorCount: Math.max(0, digest.contributorCount - FEWER_CONTRIBUTORS),
    contributors: digest.contributors.slice(0, FEWER_CONTRIBUTORS).map(contributor => ({
      ...contributor,
      impactSummary: truncateForPrompt(contributor.impactSummary, 120),
      examples: contributor.examples.slice(0, 2),
    })),
  }
  // The last resort, which may end in the middle of the JSON. The instructions come first and
  // `contributors` is the digest's last field, so the totals outlast the details about people.
  return cutText(writePrompt(shorter), LONGEST_PROMPT)
}

function writePrompt(digest: CompactReport): string {
  return `${INSTRUCTIONS}\n\n${JSON.stringify(digest)}`
}

/** The text in one line of at most `most` characters, with an ellipsis where it was cut. */
export function truncateForPrompt(text: string, most: number): string {
  const line = text.replace(/\s+/g, ' ').trim()
  // One character is kept free for the ellipsis. With a limit of 10, "fix  login page" becomes
  // "fix login page", is cut to the 9 characters of "fix login" and ends up as "fix login…".
  return line.length <= most ? line : `${cutText(line, most - 1).trimEnd()}…`
}

function countBy(
  tickets: readonly ContributionTicket[],
  field: 'category' | 'outcome',
): Record<string, number> {
  const counts: Record<string, number> = {}
  for (const ticket of tickets) {
    const value = ticket[field]
    // A value that doesn't occur has no entry, rather than a zero.
    counts[value] = (counts[value] ?? 0) + 1
  }
  return counts
}
