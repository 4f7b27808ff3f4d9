/*
 * Turns a sprint's tickets into one plain report: an executive summary, a list of open items and
 * an entry for each assignee with their tickets. The exported builder hands the same tickets to
 * separate helpers, which share no state beyond the fixed rule tables. Each ticket's category is
 * derived from its texts and its outcome from its status, and the sentences of the report are then
 * composed from these derived values. The given ticket list is only read, while grouping and
 * sorting work on new arrays.
 */
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../../shared/teams/teams'
import { countOf } from '../../../model/countOf'
import { buildMemberMatcher } from '../../../model/teamMembers'

/**
 * The short form of a ticket that the report carries. Category and outcome are derived here, while
 * the id, key, title and status category are taken over as they are.
 */
export interface ContributionTicket {
  id: string
  key: string
  /** The ticket's title. */
  description: string
  category: string
  outcome: string
  /** How far the ticket has come. */
  status: Ticket['status']['category']
}

export interface Contributor {
  id: string
  displayName: string
  /**
   * Filled with the assignee's email.
   */
  handle?: string
  avatarUrl?: string
  /**
   * Set only when the assignee was matched to a member of the team.
   */
  teamMemberId?: string
  tickets: ContributionTicket[]
  impactSummary: string
}

export interface SprintContributionReport {
  sprintName: string
  executiveSummary: string
  /** What the data can't answer, and what isn't done yet, a sentence each. */
  openItems: string[]
  contributors: Contributor[]
}

/** The id of the contributor who stands for all tickets without an assignee. */
export const UNATTRIBUTED = 'unattributed'
/**
 * The category of a ticket in whose texts no pattern occurs.
 */
const OTHER_WORK = 'product/engineering'

/** A ticket's category is the first one with a pattern in the ticket's texts. Patterns match inside words, too. */
const categoryRules: [category: string, patterns: string[]][] = [
  ['transcript correctness', ['transcript', 'stt', 'phonetic', 'tts', 'pronunciation']],
  ['voicemail handling', ['voicemail', 'call ended', 'end call']],
  ['infra/CI', ['kubernetes', 'k8s', 'pubsub', 'api key', 'ci', 'deploy', 'log']],
  ['documentation', ['document', 'doc']],
  ['QA/triage', ['test', 'qa', 'cannot reproduce', 'duplicate', 'triage']],
  ['voice personalization', ['voice', 'audio', 'personalization', 'dictionary']],
]

/** Statuses that tell how a ticket ended. */
const outcomeNames = new Set(['Done', 'Fixed', 'As Designed', 'Cannot Reproduce', "Won't Fix", 'Duplicate'])

/**
 * Who did what in a sprint, as far as its tickets tell.
 *
 * @param movedOnCount how many further tickets had moved on when the sprint ended
 */
export function buildSprintContributionReport(
  sprint: Pick<Sprint, 'name'> | undefined,
  tickets: readonly Ticket[],
  movedOnCount: number,
  teamMembers?: TeamMember[],
): SprintContributionReport {
  return {
    sprintName: sprint?.name ?? 'Selected sprint',
    executiveSummary: summarize(sprint, tickets),
    openItems: listOpenItems(tickets, movedOnCount),
    contributors: buildContributors(tickets, teamMembers),
  }
}

/**
 * Counts completed tickets by status category, so a "Won't Fix" ticket in the done category counts
 * too. Names at most four categories, in the order in which the tickets first show them.
 */
function summarize(sprint: Pick<Sprint, 'name'> | undefined, tickets: readonly Ticket[]): string {
  if (tickets.length === 0) return 'No sprint ticket data is available yet.'
  const done = tickets.filter(({ status }) => status.category === 'done').length
  const categories = firstDistinct(tickets.map(inferTicketCategory), 4)
  return `${sprint?.name ?? 'This sprint'} includes ${tickets.length} tracked tickets, ${done} completed outcomes, and work across ${formatList(categories)}.`
}

/**
 * The counts overlap: an unfinished ticket without an assignee is in both of the first two
 * sentences. The list is empty when all tickets are assigned and done and none moved on.
 */
function listOpenItems(tickets: readonly Ticket[], movedOnCount: number): string[] {
  if (tickets.length + movedOnCount === 0) return ['No tickets are linked to this sprint in the local cache.']
  const unassigned = tickets.filter(({ assignee }) => !assignee).length
  const unfinished = tickets.filter(({ status }) => status.category !== 'done').length
  return [
    ...(unassigned > 0 ? [`${unassigned} tickets do not have an assignee in the local Jira cache.`] : []),
    ...(unfinished > 0 ? [`${unfinished} tickets are not in a done outcome yet.`] : []),
    ...(movedOnCount > 0 ? [`${countOf(movedOnCount, 'ticket')} moved on from this sprint.`] : []),
  ]
}

/** First the team's members in their order, then others by their number of tickets, and last the tickets of nobody. */
function buildContributors(tickets: readonly Ticket[], teamMembers: TeamMember[] = []): Contributor[] {
  const matchMember = buildMemberMatcher(teamMembers)
  const byAssignee = new Map<string, Ticket[]>()
  const unattributed: Ticket[] = []
  for (const ticket of tickets) {
    if (!ticket.assignee) {
      unattributed.push(ticket)
      continue
    }
    // Grouped by id, so two people with the same name stay apart. The map keeps the order in which
    // assignees first appear.
    const own = byAssignee.get(ticket.assignee.id)
    if (own) own.push(ticket)
    else byAssignee.set(ticket.assignee.id, [ticket])
  }
  const people = [...byAssignee.values()].map(own => {
    // Both assertions hold because a group is created with its first ticket, and only tickets with
    // an assignee get that far. Name, email and avatar come from that first ticket.
    const { id, displayName, email, avatarUrl } = own[0]!.assignee!
    const member = matchMember({ id, displayName })
    const contributed = own.map(toContributionTicket)
    const contributor: Contributor = {
      id,
      displayName,
      handle: email,
      avatarUrl,
      teamMemberId: member?.id,
      tickets: contributed,
      impactSummary: buildImpactSummary(displayName, contributed),
    }
    return { contributor, member }
  })
  // Members come before others and follow their sortOrder, while others go by ticket count,
  // highest first. A difference of 0 falls through to the name. With Zoe at 0, Ada at 1, and the
  // non-members Cy with one ticket and Bo with two, the order is Zoe, Ada, Bo, Cy.
  people.sort((a, b) => {
    const byName = a.contributor.displayName.localeCompare(b.contributor.displayName)
    if (a.member && b.member) return a.member.sortOrder - b.member.sortOrder || byName
    if (a.member || b.member) return a.member ? -1 : 1
    return b.contributor.tickets.length - a.contributor.tickets.length || byName
  })

  const contributors = people.map(({ contributor }) => contributor)
  // Added after the sort, so this entry stays last however many tickets it holds.
  if (unattributed.length > 0)
    contributors.push({
      id: UNATTRIBUTED,
      displayName: 'Unattributed',
      tickets: unattributed.map(toContributionTicket),
      impactSummary: `${unattributed.length} tickets could not be attributed to a contributor.`,
    })
  return contributors
}

/**
 * Names up to three categories and three outcomes, in ticket order, though the count covers all of
 * the person's tickets.
 */
function buildImpactSummary(displayName: string, tickets: readonly ContributionTicket[]): string {
  const categories = firstDistinct(
    tickets.map(({ category }) => category),
    3,
  )
  const outcomes = firstDistinct(
    tickets.map(({ outcome }) => outcome),
    3,
  )
  return `${displayName} contributed ${tickets.length} tickets across ${formatList(categories)}, with outcomes including ${formatList(outcomes)}.`
}

/**
 * The description is the ticket's title, not its body, which is used only to find the category.
 */
function toContributionTicket(ticket: Ticket): ContributionTicket {
  return {
    id: ticket.id,
    key: ticket.key,
    description: ticket.title,
    category: inferTicketCategory(ticket),
    outcome: inferTicketOutcome(ticket),
    status: ticket.status.category,
  }
}

/**
 * The texts are lowercased because the patterns are lowercase. The order of the rules decides
 * between several matches: "Transcript of a voice" fits two rules and gets "transcript
 * correctness", which stands first. Since the texts are joined by a space, a pattern can span two
 * of them: a title ending in "end" and a body starting with "call" match "end call".
 */
function inferTicketCategory({ title, description, labels }: Ticket): string {
  const text = `${title} ${description.body} ${labels.join(' ')}`.toLowerCase()
  const rule = categoryRules.find(([, patterns]) => patterns.some(pattern => text.includes(pattern)))
  return rule?.[0] ?? OTHER_WORK
}

/**
 * A done status with a name outside the known outcomes, such as "Closed", becomes "Done".
 * Unfinished tickets keep their status name, such as "In Review".
 */
function inferTicketOutcome({ status: { name, category } }: Ticket): string {
  return category === 'done' && !outcomeNames.has(name) ? 'Done' : name
}

/**
 * Three values read as "a, b and c", with no comma before the last.
 */
function formatList(values: readonly string[]): string {
  if (values.length === 0) return 'uncategorized work'
  if (values.length === 1) return values[0]!
  return `${values.slice(0, -1).join(', ')} and ${values.at(-1)}`
}

/**
 * A set keeps first occurrences in order, so b, a, b with a count of 1 gives b.
 */
function firstDistinct(values: readonly string[], count: number): string[] {
  return [...new Set(values)].slice(0, count)
}
