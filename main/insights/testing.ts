/*
 * Builds the small world in which the tests of insights run: one fixed instant, one Jira project
 * with six statuses, two people, and helpers that write records straight into a test store.
 * `openInsightsStore` has to run first, since the other helpers write into the store it opens,
 * under its connections "c" for Jira and "g" for GitLab. Every time is counted back from `now`, so
 * that ages and stays come out the same on any day. Tests then read the store through the code
 * they check, or through `queryAnalytics`, which also passes each answer through its schema.
 */
import { DAY_MS } from '../../shared/dayMs'
import { analyticsQueryResultSchema } from '../../shared/insights/analytics'
import type { Sprint } from '../../shared/jira/jiraProjects'
import type { Status, Ticket } from '../../shared/jira/jiraTickets'
import { upsertConnectionToDb } from '../store/connections/connections'
import { getDb } from '../store/database'
import type { GitCommitRecord } from '../store/gitlab/commitRecords'
import { upsertGitCommits } from '../store/gitlab/gitCommits'
import { setSelectedGitLabProjectsInDb, upsertGitLabProjects } from '../store/gitlab/gitlabProjects'
import { upsertIdentityLink } from '../store/gitlab/identityLinks'
import { setSelectedProjectsInDb, upsertProjects } from '../store/jira/jiraProjects'
import { upsertStatuses } from '../store/jira/jiraStatuses'
import { upsertUsers } from '../store/jira/jiraUsers'
import { upsertSprints } from '../store/jira/sprints'
import { upsertTicketStatusEvents } from '../store/jira/statusEvents'
import { upsertTickets } from '../store/jira/tickets'
import { openTestStore } from '../store/testing/openTestStore'
import { sampleCommit } from '../store/testing/sampleCommit'
import { sampleGitLabProject } from '../store/testing/sampleGitLabProject'
import { sampleTicket } from '../store/testing/sampleTickets'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'
import { runAnalyticsQuery } from './analytics/runAnalyticsQuery'

/** The time at which the tests of insights ask. */
export const now = new Date('2025-03-20T12:00:00.000Z')

/**
 * Takes fractions and negative numbers too: `daysAgo(4.9)` falls just short of five days back, and
 * `daysAgo(-5)` lies five days ahead, at 2025-03-25T12:00:00.000Z.
 */
export const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS).toISOString()

/**
 * The statuses and sprints stored here refer to the project by this id, so it must stay the one
 * that `openInsightsStore` stores and selects.
 */
export const project = 'c:project:1'

/**
 * Two statuses are `in_progress` and two are `done`, so a test can move a ticket between statuses
 * without changing its category. `satisfies` checks each entry against `Status` and still keeps
 * the exact keys, from which `StatusName` is made.
 */
export const statuses = {
  todo: { id: 'todo', name: 'To Do', category: 'todo' },
  doing: { id: 'doing', name: 'In Progress', category: 'in_progress' },
  review: { id: 'review', name: 'In Review', category: 'in_progress' },
  done: { id: 'done', name: 'Done', category: 'done' },
  parked: { id: 'parked', name: 'Parked', category: 'other' },
  released: { id: 'released', name: 'Released', category: 'done' },
} satisfies Record<string, Status>
export type StatusName = keyof typeof statuses

/**
 * The ids serve as the `by` of a move, and a whole entry as the assignee of a ticket.
 */
export const people = {
  ada: { id: 'ada', displayName: 'Ada Moreno', email: 'ada@team.example' },
  bob: { id: 'bob', displayName: 'Bob Ek', email: 'bob@team.example' },
}

/** A new store whose workspace has Jira (connection "c", one selected project) and GitLab (connection "g"). */
export function openInsightsStore(providers: readonly string[] = ['jira', 'gitlab']): void {
  // Comes before the rest because everything below is written to the store that this opens.
  openTestStore()
  // Only the connections depend on `providers`. The projects, statuses, users and repositories
  // below are stored either way, so with `['jira']` the GitLab records are there but no connection
  // "g" is.
  for (const [providerId, id] of [
    ['jira', 'c'],
    ['gitlab', 'g'],
  ] as const)
    if (providers.includes(providerId))
      upsertConnectionToDb({
        id,
        providerId,
        displayName: providerId,
        status: 'connected',
        quartzmillWorkspaceId: getActiveWorkspaceId(),
      })
  const source = { providerId: 'jira', externalId: '1', url: 'https://team.example/PAY' }
  upsertProjects('c', [{ id: project, providerId: 'jira', source, key: 'PAY', name: 'Payments' }])
  setSelectedProjectsInDb('c', [project])
  upsertStatuses('c', project, Object.values(statuses))
  upsertUsers('c', Object.values(people))
  // Two repositories are stored and only the first is selected, which leaves one that is known but
  // not chosen. The `!` holds because the list is made from two numbers.
  const repositories = [1, 2].map(number => sampleGitLabProject(number))
  upsertGitLabProjects('g', repositories)
  setSelectedGitLabProjectsInDb('g', [repositories[0]!.id])
}

/** Says that this Jira user and this GitLab user are one person. */
export const linkIdentity = (jiraUserId: string, gitlabUserId: string) =>
  upsertIdentityLink({
    jiraConnectionId: 'c',
    jiraUserId,
    gitlabConnectionId: 'g',
    gitlabUserId,
    linkSource: 'manual',
  })

type Move = [days: number, to: StatusName, from?: StatusName, by?: string]

/** Stores a ticket with its moves, oldest first, each so many days ago; the last one says where it stands. */
export function storeTicket(number: number, moves: Move[] = [], changes: Partial<Ticket> = {}): Ticket {
  // The ticket follows from its last move: `[[5, 'doing'], [2, 'done']]` gives one that is Done
  // and was updated two days ago. Without moves it is To Do and was last updated when it was
  // created, 40 days ago. `changes` is spread last and wins, so a status given there can differ
  // from where the moves end.
  const last = moves.at(-1)
  const ticket = sampleTicket(number, {
    status: statuses[last?.[1] ?? 'todo'],
    createdAt: daysAgo(40),
    updatedAt: daysAgo(last?.[0] ?? 40),
    ...changes,
  })
  upsertTickets('c', [ticket])
  // The place in the list makes the id, such as `c:ticket:1:0` for the first move of ticket 1, so
  // moves made at the same time stay apart. The category is read from the target status and can't
  // contradict it.
  upsertTicketStatusEvents(
    moves.map(([days, to, from, by], index) => ({
      id: `${ticket.id}:${index}`,
      connectionId: 'c',
      ticketId: ticket.id,
      historyId: String(index),
      itemIndex: 0,
      actorUserId: by,
      fromStatusId: from,
      toStatusId: to,
      toStatusCategory: statuses[to].category,
      createdAt: daysAgo(days),
    })),
  )
  return ticket
}

/**
 * Stores a commit made so many days ago under connection "g". A `committedAt` in `changes` wins
 * over `days`.
 */
export function storeCommit(
  number: number,
  days: number,
  changes: Partial<GitCommitRecord> = {},
): GitCommitRecord {
  const commit = sampleCommit(number, { committedAt: daysAgo(days), ...changes })
  upsertGitCommits('g', [commit])
  return commit
}

/**
 * Stores a sprint that is halfway through unless `changes` says otherwise: it began five days ago
 * and ends in five, as the negative number puts the end after `now`.
 */
export function storeSprint(number: number, changes: Partial<Sprint> = {}): Sprint {
  const sprint: Sprint = {
    id: `c:sprint:${number}`,
    source: { providerId: 'jira', externalId: String(number), url: '' },
    projectId: project,
    name: `Sprint ${number}`,
    state: 'active',
    startsAt: daysAgo(5),
    endsAt: daysAgo(-5),
    ...changes,
  }
  upsertSprints('c', [sprint])
  return sprint
}

/**
 * Only marks the row, so the ticket's moves stay in the store while `buildTicketTruth` no longer
 * finds the ticket. `void` drops the result of the statement.
 */
export const deleteTicket = (number: number) =>
  void getDb().prepare(`UPDATE tickets SET deleted_at = '2025' WHERE id = ?`).run(`c:ticket:${number}`)

/** The analytics of the last week, unless something else is asked for. */
export const queryAnalytics = async (input: Partial<Parameters<typeof runAnalyticsQuery>[0]> = {}) =>
  analyticsQueryResultSchema.parse(await runAnalyticsQuery({ timeScope: '7d', ...input }, now))
