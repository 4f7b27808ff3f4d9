/*
 * Merges commit figures and ticket figures into one row per `userKey`, then scores and sorts the
 * rows. Commit contributors come first and bring their own identity; ticket counts then land on
 * the same row when the Jira user id equals that `userKey`, or open a new row otherwise. The score
 * is worked out after both sources are in, because it adds up tickets, repos and spaces.
 */
import type { AnalyticsContributorLoadRow } from '../../../shared/insights/analytics'
import { round } from '../../../shared/insights/round'
import type { CommitFigures } from './commitFigures'
import type { TicketFigures } from './ticketFigures'

/**
 * The word boundaries keep names such as "Francisco Botelho" from matching "bot", while "Nightly
 * (bot)" does match.
 */
const AUTOMATION = /\b(bot|ci|automation|renovate|semantic-release|dependabot)\b/i

type Identity = Pick<AnalyticsContributorLoadRow, 'userKey' | 'displayName' | 'jiraUserId' | 'gitlabUserId'>

export function isAutomationIdentity(displayName: string): boolean {
  return AUTOMATION.test(displayName)
}

/** What each person carries in Jira and GitLab together, the heaviest load first. */
export function buildContributorLoad(
  { contributors }: CommitFigures,
  { completed, openWork, userNames }: TicketFigures,
): AnalyticsContributorLoadRow[] {
  const rows = new Map<string, AnalyticsContributorLoadRow>()
  // Creates the row at first sight and returns the stored object, so callers write straight into
  // it. A later call with the same key keeps the first call's name and ids.
  const rowOf = (person: Identity) => {
    const row = rows.get(person.userKey) ?? emptyRow(person)
    rows.set(person.userKey, row)
    return row
  }
  const jiraUser = (id: string) => ({
    userKey: id,
    displayName: userNames.get(id) ?? 'Unknown',
    jiraUserId: id,
  })
  for (const person of contributors) {
    const row = rowOf(person)
    row.commits = person.commits
    row.linesChanged = person.lines
    row.touchedRepos = person.touchedRepos.size
  }
  for (const [userId, count] of completed) rowOf(jiraUser(userId)).completedTickets = count
  for (const [userId, work] of openWork) {
    const row = rowOf(jiraUser(userId))
    row.activeTickets = work.activeTickets
    row.stuckTickets = work.stuckTickets
    row.touchedSpaces = work.touchedSpaces.size
  }

  // Stuck tickets weigh 1.5 on top of their place in the active ones: 9 active, 1 repo, 2 spaces
  // and 3 stuck give 9 + 1 + 2 + 4.5 = 16.5.
  for (const row of rows.values())
    row.focusScore = round(
      row.activeTickets + row.touchedRepos + row.touchedSpaces + 1.5 * row.stuckTickets,
      1,
    )
  return [...rows.values()].sort((a, b) => b.focusScore - a.focusScore || b.commits - a.commits)
}

function emptyRow({ userKey, displayName, jiraUserId, gitlabUserId }: Identity): AnalyticsContributorLoadRow {
  return {
    userKey,
    displayName,
    ...(jiraUserId && { jiraUserId }),
    ...(gitlabUserId && { gitlabUserId }),
    isBot: isAutomationIdentity(displayName),
    identityResolved: !!jiraUserId && !!gitlabUserId,
    activeTickets: 0,
    completedTickets: 0,
    commits: 0,
    linesChanged: 0,
    touchedRepos: 0,
    touchedSpaces: 0,
    stuckTickets: 0,
    riskCount: 0,
    focusScore: 0,
  }
}
