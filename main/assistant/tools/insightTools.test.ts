/*
 * Runs the insight tools against a real store rather than mocks, and checks what a model would
 * read back. Before each test the store is opened and two Jira spaces are selected on connection
 * "c"; a test then adds its own commits, tickets, teams or GitLab projects on top. Most calls go
 * through ask, which sends the input as JSON text and parses the answer, so fields that are
 * undefined vanish just as they do for the model.
 */
import { beforeEach, expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { daysAgo, now, openInsightsStore, project, storeCommit, storeTicket } from '../../insights/testing'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import {
  listSelectedGitLabProjectsFromDb,
  setSelectedGitLabProjectsInDb,
  upsertGitLabProjects,
} from '../../store/gitlab/gitlabProjects'
import { setSelectedProjectsInDb, upsertProjects } from '../../store/jira/jiraProjects'
import { setTeamMembers } from '../../store/teams/teamMembers'
import { createTeam } from '../../store/teams/teams'
import { sampleGitLabProject } from '../../store/testing/sampleGitLabProject'
import { getTicketTruth } from './insights/getTicketTruth'
import { queryTeamAnalytics } from './insights/queryTeamAnalytics'
import { queryTicketFlow } from './insights/queryTicketFlow'
import type { Tool } from './tool'

/**
 * The empty ticketScope leaves projectId undefined, so a flow query without a project covers the
 * whole Jira connection. The cast stands in for the rest of the run options.
 */
const ask = async (tool: Tool, input: object) =>
  JSON.parse(await tool.run(JSON.stringify(input), { context: { ticketScope: {} } } as never))
const repository = (number: number) => `g:gitlab-project:${number}`

/**
 * A second space is needed both for the team with two repositories and for the list of keys in the
 * error messages.
 */
const secondSpace = 'c:project:2'

beforeEach(() => {
  openInsightsStore()
  const source = { providerId: 'jira', externalId: '2', url: '' }
  upsertProjects('c', [{ id: secondSpace, providerId: 'jira', source, key: 'OPS', name: 'Operations' }])
  // Selection matters: names are looked up among the selected projects, so OPS has to be selected
  // to be offered as a choice.
  setSelectedProjectsInDb('c', [project, secondSpace])
})

test("a space is measured with its team's repository, when there is just one", async () => {
  const committedAt = new Date().toISOString()
  setSelectedGitLabProjectsInDb('g', [repository(1), repository(2)])
  storeCommit(1, 0, { committedAt })
  storeCommit(2, 0, { committedAt, projectId: repository(2) })
  // Input is spread last, so a test may add a project or replace the time scope.
  const commits = async (input: object) =>
    (await ask(queryTeamAnalytics, { timeScope: '7d', ...input })).summary.commits.current
  const addTeam = (jiraProjectId: string, gitlabProjectIds: string[]) =>
    createTeam('default', {
      name: 'Payments',
      jiraProjectId,
      gitlabProjectIds,
      activityWindowHours: 24,
      audioEnabled: false,
      transcriptionEnabled: false,
    })
  const { id } = addTeam(project, [repository(1)])
  // Two repositories leave no single one to measure by, so no repository filter is derived for
  // this space.
  addTeam(secondSpace, [repository(1), repository(2)])
  setTeamMembers(id, [{ displayName: 'Ada', sortOrder: 0 }])
  // Without a space there is no team, so both commits count; the first team's space narrows that
  // to repository 1 and gives 1, and the second space gives 2 again.
  expect(await commits({})).toBe(2)
  expect(await commits({ jiraProjectId: project })).toBe(1)
  expect(await commits({ jiraProjectId: secondSpace })).toBe(2)
  expect((await ask(queryTeamAnalytics, { jiraProjectId: project })).team).toEqual({
    name: 'Payments',
    members: ['Ada'],
  })
})

test('a project goes by any of its names, and an unknown one is no fact', async () => {
  const createdAt = new Date().toISOString()
  setSelectedGitLabProjectsInDb('g', [repository(1), repository(2)])
  storeCommit(1, 0, { committedAt: createdAt })
  storeTicket(1, [[1, 'doing']])
  // Name and path are read back from the store, so the test doesn't depend on how the sample
  // projects are called.
  const [{ name, pathWithNamespace }] = listSelectedGitLabProjectsFromDb('g') as [GitLabProject]
  for (const gitlabProjectId of [repository(1), name.toUpperCase(), pathWithNamespace])
    expect((await ask(queryTeamAnalytics, { gitlabProjectId })).summary.commits.current).toBe(1)
  const flow = (projectId: string) => ask(queryTicketFlow, { since: '2025-01-01', projectId })
  for (const named of [project, 'pay', 'Payments', 'PAY — Payments'])
    expect((await flow(named)).stuckOutliers).toMatchObject([{ ticketKey: 'PAY-1' }])

  // "PAYMENT" lies close to both PAY and Payments, yet only whole keys and names are accepted, in
  // any case.
  const unknown = 'No synced Jira project is called "PAYMENT". Use one of these: OPS, PAY.'
  await expect(flow('PAYMENT')).rejects.toThrow(unknown)
  await expect(ask(queryTeamAnalytics, { jiraProjectId: 'PAYMENT' })).rejects.toThrow(unknown)
  // Gives repository 2 the name of repository 1. The name then fits two projects and must be
  // refused, with their paths offered instead.
  upsertGitLabProjects('g', [{ ...sampleGitLabProject(2), name }])
  await expect(ask(queryTeamAnalytics, { gitlabProjectId: name })).rejects.toThrow(
    `Several GitLab projects are called "${name}". Use one of these: ${pathWithNamespace}, `,
  )
})

test('nobody has waited for days that are still to come', async () => {
  // Days between the fixture's now and the real clock, negative once the clock has passed it. The
  // tool reads the real clock, so ages have to be shifted by this.
  const today = (now.getTime() - Date.now()) / DAY_MS
  storeTicket(1, [[today + 3, 'doing']])
  // The end lies 20 days ahead. Without the cap at the present the ticket would show 23 days
  // instead of 3, while the window in the answer still reads as it was asked.
  const window = { since: '2025-01-01', until: daysAgo(today - 20) }
  expect(await ask(queryTicketFlow, window)).toMatchObject({
    window,
    groups: [{ group: 'In Progress', avgDays: 3 }],
    stuckOutliers: [{ ticketKey: 'PAY-1', daysInStatus: 3 }],
  })
})

test('a team of two hundred fits into what a model can read', async () => {
  const committedAt = new Date().toISOString()
  for (let person = 0; person < 200; person++) {
    const authorName = `Person ${person}`
    storeCommit(person, 0, { committedAt, authorName, authorEmail: `${person}@quay.example` })
  }
  // Called without ask because the length of the raw text is what counts here.
  const told = await queryTeamAnalytics.run('{"timeScope":"7d"}', {} as never)
  expect(told.length).toBeLessThan(12_000)
  expect(JSON.parse(told)).toMatchObject({
    // Nothing was synced yet of the week before.
    summary: { commits: { previous: expect.stringContaining('say nothing of a trend') } },
    contributorLoad: Array(20).fill({ commits: 1 }),
    note: expect.stringContaining('cut'),
  })
})

test('the truth of a ticket is found by its key', async () => {
  storeTicket(1, [[1, 'done']])
  setConnectionLastSyncedAt('g', daysAgo(1))
  // The lower-case reference shows that the case of a key doesn't matter.
  expect(await ask(getTicketTruth, { ticketRef: 'pay-1' })).toMatchObject({
    ticket: { key: 'PAY-1' },
    realityChecks: [expect.stringContaining('no linked code')],
  })
  await expect(ask(getTicketTruth, { ticketRef: 'PAY-9' })).rejects.toThrow('Ticket not found: PAY-9')
})
