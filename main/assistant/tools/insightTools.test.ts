import { beforeEach, expect, test } from 'vitest'
import { openInsightsStore, project, storeCommit, storeTicket } from '../../insights/testing'
import { setSelectedGitLabProjectsInDb } from '../../store/gitlab/gitlabProjects'
import { setTeamMembers } from '../../store/teams/teamMembers'
import { createTeam } from '../../store/teams/teams'
import { getTicketTruth } from './insights/getTicketTruth'
import { queryTeamAnalytics } from './insights/queryTeamAnalytics'
import type { Tool } from './tool'

const ask = async (tool: Tool, input: object) =>
  JSON.parse(await tool.run(JSON.stringify(input), {} as never))
const repository = (number: number) => `g:gitlab-project:${number}`

beforeEach(() => openInsightsStore())

test("a space is measured with its team's repository, when there is just one", async () => {
  const committedAt = new Date().toISOString()
  setSelectedGitLabProjectsInDb('g', [repository(1), repository(2)])
  storeCommit(1, 0, { committedAt })
  storeCommit(2, 0, { committedAt, projectId: repository(2) })
  const commits = async (input: object) =>
    (await ask(queryTeamAnalytics, { timeScope: '7d', ...input })).summary.commits.current
  const addTeam = (jiraProjectId: string, gitlabProjectIds: string[]) =>
    createTeam('default', {
      ...{ name: 'Payments', jiraProjectId, gitlabProjectIds, activityWindowHours: 24 },
      ...{ audioEnabled: false, transcriptionEnabled: false },
    })
  const { id } = addTeam(project, [repository(1)])
  addTeam('c:project:2', [repository(1), repository(2)])
  setTeamMembers(id, [{ displayName: 'Ada', sortOrder: 0 }])
  expect(await commits({})).toBe(2)
  expect(await commits({ jiraProjectId: project })).toBe(1)
  expect(await commits({ jiraProjectId: 'c:project:2' })).toBe(2)
  expect((await ask(queryTeamAnalytics, { jiraProjectId: project })).team).toEqual({
    name: 'Payments',
    members: ['Ada'],
  })
})

test('a team of two hundred fits into what a model can read', async () => {
  const committedAt = new Date().toISOString()
  for (let person = 0; person < 200; person++) {
    const authorName = `Person ${person}`
    storeCommit(person, 0, { committedAt, authorName, authorEmail: `${person}@quay.example` })
  }
  const told = await queryTeamAnalytics.run('{"timeScope":"7d"}', {} as never)
  expect(told.length).toBeLessThan(12_000)
  expect(JSON.parse(told)).toMatchObject({
    contributorLoad: Array(20).fill({ commits: 1 }),
    note: expect.stringContaining('cut'),
  })
})

test('the truth of a ticket is found by its key', async () => {
  storeTicket(1, [[1, 'done']])
  expect(await ask(getTicketTruth, { ticketRef: 'pay-1' })).toMatchObject({
    ticket: { key: 'PAY-1' },
    realityChecks: [expect.stringContaining('no linked code')],
  })
  await expect(ask(getTicketTruth, { ticketRef: 'PAY-9' })).rejects.toThrow('Ticket not found: PAY-9')
})
