/*
 * Checks how projects, sprints, users and tickets are stored and listed, each test on a store
 * opened just before it. Most steps build on the rows that earlier steps of the same test left, so
 * their order matters. `toStrictEqual` is used where a field must be absent and not merely
 * undefined.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Project, Sprint } from '../../../shared/jira/jiraProjects'
import { getSyncMetadata, saveSyncMetadata } from '../sync/syncMetadata'
import { checkTestStore, openTestStore } from '../testing/openTestStore'
import { sampleTicket } from '../testing/sampleTickets'
import {
  listProjectsFromDb,
  listSelectedProjectsFromDb,
  setSelectedProjectsInDb,
  softDeleteMissingProjects,
  updateProjectLastSyncedAt,
  upsertProjects,
} from './jiraProjects'
import { getUserFromDb, upsertUsers } from './jiraUsers'
import { deleteMissingSprintsForProject, getSprintFromDb, listSprintsFromDb, upsertSprints } from './sprints'
import { listTicketsFromDb, upsertTickets } from './tickets'

/**
 * The id carries the connection, the external id doesn't. Selecting takes the former,
 * `softDeleteMissingProjects` the latter.
 */
const project = (externalId: string, key: string): Project => ({
  id: `c:project:${externalId}`,
  source: { providerId: 'jira', externalId, url: `https://team.example/browse/${key}` },
  key,
  name: `Project ${key}`,
  providerId: 'jira',
})
/**
 * Neither sorted by key nor by selection, so that a list in the expected order can't just be the
 * order of insertion.
 */
const projects = [project('1', 'PAY'), project('10', 'OPS'), project('2', 'WEB')]
const keys = (list: Project[]) => list.map(({ key }) => key)

// `void` drops the result, since Vitest would take a function returned from here as a cleanup to
// call.
beforeEach(() => void openTestStore())

test('selects exactly the given projects, and a refresh keeps the selection', () => {
  upsertProjects('c', projects)
  // Shares external id 1 with PAY, to show that connections are kept apart.
  upsertProjects('d', [{ ...project('1', 'APP'), id: 'd:project:1' }])
  expect(listProjectsFromDb('c')[0]).toStrictEqual({ ...project('10', 'OPS'), selected: false })

  setSelectedProjectsInDb('c', ['c:project:2'])
  // The id of the other connection must have no effect here. PAY comes first as the only selected
  // one; WEB, chosen before, is back among the rest.
  expect(keys(setSelectedProjectsInDb('c', ['c:project:1', 'd:project:1']))).toEqual(['PAY', 'OPS', 'WEB'])
  upsertProjects('c', projects)
  updateProjectLastSyncedAt('c', 'c:project:1', '2025-03-01T00:00:00.000Z')
  expect(keys(listSelectedProjectsFromDb('c'))).toEqual(['PAY'])
  // Selected projects lead, then the keys decide. Had the call for 'c' selected APP too, it would
  // stand before PAY.
  expect(keys(listProjectsFromDb())).toEqual(['PAY', 'APP', 'OPS', 'WEB'])
  expect(keys(setSelectedProjectsInDb('c', []))).toEqual(['OPS', 'PAY', 'WEB'])
})

test('a project stored without its type learns it from the next list', () => {
  upsertProjects('c', projects)
  upsertProjects('c', [{ ...projects[0]!, projectTypeKey: 'service_desk' }])
  // In the order OPS, PAY, WEB: only PAY was in the second list, and the two it lacked stay
  // stored.
  expect(listProjectsFromDb('c').map(({ projectTypeKey }) => projectTypeKey)).toEqual([
    undefined,
    'service_desk',
    undefined,
  ])
})

test('a project that comes back is selected as before and mirrored whole', () => {
  upsertProjects('c', projects)
  setSelectedProjectsInDb('c', ['c:project:1', 'c:project:10'])
  upsertTickets('c', [sampleTicket(1), sampleTicket(2, { projectId: 'c:project:10' })])
  for (const scope of ['jira-project:', 'jira-reconcile:'])
    for (const { id } of projects) saveSyncMetadata('c', 'jira', scope + id, {})
  const cursors = (id: string) =>
    ['jira-project:', 'jira-reconcile:'].filter(scope => getSyncMetadata('c', scope + id))

  // All three external ids are still present, so nothing goes.
  expect(softDeleteMissingProjects('c', new Set(['1', '2', '10']))).toBe(0)
  expect(softDeleteMissingProjects('c', new Set(['2', '10']))).toBe(1)
  expect(keys(listProjectsFromDb())).toEqual(['OPS', 'WEB'])
  expect(keys(listSelectedProjectsFromDb('c'))).toEqual(['OPS'])
  expect(listTicketsFromDb().map(({ id }) => id)).toEqual(['c:ticket:2'])
  // With its cursors gone, a project that returns can't resume from where it stopped.
  expect(cursors('c:project:1')).toEqual([])
  expect(cursors('c:project:10')).toHaveLength(2)

  upsertProjects('c', projects)
  // PAY is selected again without being chosen anew, yet its ticket stays away until tickets are
  // stored again.
  expect(keys(listSelectedProjectsFromDb('c'))).toEqual(['OPS', 'PAY'])
  expect(listTicketsFromDb()).toHaveLength(1)
  checkTestStore()
})

test('lists sprints by state and date, and forgets those that Jira dropped', () => {
  const sprint = (externalId: string, changes: Partial<Sprint>): Sprint => ({
    id: `c:sprint:${externalId}`,
    source: { providerId: 'jira', externalId, url: '' },
    projectId: 'c:project:1',
    name: `Sprint ${externalId}`,
    state: 'closed',
    ...changes,
  })
  const goal = { endsAt: '2025-05-01', goal: 'Ship' }
  upsertSprints('c', [
    sprint('1', { endsAt: '2025-02-01' }),
    sprint('2', { startsAt: '2025-01-01' }),
    sprint('3', { state: 'future', startsAt: '2024-01-01' }),
    sprint('4', { state: 'active', ...goal }),
  ])
  // Active, then future, then closed. Of the closed ones, the sprint with only a start precedes
  // the one with only an end.
  expect(listSprintsFromDb().map(({ id }) => id)).toEqual([
    'c:sprint:4',
    'c:sprint:3',
    'c:sprint:2',
    'c:sprint:1',
  ])
  // This version lacks the end and the goal, and both must vanish from the stored sprint, which
  // also changes project.
  upsertSprints('c', [sprint('4', { projectId: 'c:project:2' })])
  expect(getSprintFromDb('c:sprint:4')).toStrictEqual(sprint('4', { projectId: 'c:project:2' }))
  // Sprints 1, 2 and 3 are left in the project, so keeping 1 deletes two. The empty set then
  // deletes the last, while sprint 4 survives in its new project.
  expect(deleteMissingSprintsForProject('c', 'c:project:1', new Set(['c:sprint:1']))).toBe(2)
  expect(deleteMissingSprintsForProject('c', 'c:project:1', new Set())).toBe(1)
  expect(listSprintsFromDb('c')).toHaveLength(1)
})

test('takes a person as last reported', () => {
  upsertUsers('c', [{ id: 'ada', displayName: 'Ada', email: 'ada@team.example', avatarUrl: 'https://x' }])
  // Without email and avatar, so the old values must be cleared and not kept.
  upsertUsers('c', [{ id: 'ada', displayName: 'Ada B.' }])
  expect(getUserFromDb('ada')).toStrictEqual({ id: 'ada', displayName: 'Ada B.' })
})
