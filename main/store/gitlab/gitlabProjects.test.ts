/*
 * Checks how the stored projects of a connection behave over repeated listings, together with the
 * commits and users stored beside them. Each test writes through the store's own functions and
 * reads back through its queries, so the SQL merges are tested and not only the mapping. The cases
 * follow what a sync does: list, select, mirror, lose a project and get it back, and heal the
 * cursors.
 */
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { dataFolder } from '../../../platform'
import { openTestStore } from '../testing/openTestStore'
import { sampleCommit } from '../testing/sampleCommit'
import { sampleGitLabProject } from '../testing/sampleGitLabProject'
import { listGitCommitsFromDb } from './commitQueries'
import { upsertGitCommits } from './gitCommits'
import {
  getGitCommitSyncStatsForProject,
  getGitLabProjectFromDb,
  healGitLabProjectSyncCursors,
  listGitLabProjectsFromDb,
  listSelectedGitLabProjectsFromDb,
  setSelectedGitLabProjectsInDb,
  softDeleteMissingGitLabProjects,
  updateGitLabProjectLastSyncedAt,
  updateGitLabProjectMirror,
  upsertGitLabProjects,
} from './gitlabProjects'
import { listGitLabUsersFromDb, upsertGitLabUsers } from './gitlabUsers'

// `void` drops what `openTestStore` returns, since Vitest would take a returned function for a
// cleanup to run after the test.
beforeEach(() => void openTestStore())

const then = '2025-03-01T09:00:00.000Z'
const one = sampleGitLabProject(1, {
  defaultBranch: 'main',
  lastActivityAt: then,
  repositorySizeBytes: 7,
  cloneUrlHttps: 'https://git.example/team/project-1.git',
})
const two = sampleGitLabProject(2)
/**
 * Shows name and selection in the order of the query, which puts selected projects first.
 */
const listed = () => listGitLabProjectsFromDb('g').map(({ name, selected }) => `${name} ${selected}`)

test('a project listed again keeps its selection, mirror, cursor and what the reply lacks', () => {
  upsertGitLabProjects('g', [one, two])
  // The unknown id 'gone' must not make the selection fail.
  setSelectedGitLabProjectsInDb('g', [one.id, 'gone'])
  // The path lies in a folder that isn't the data folder. Only its last three parts,
  // git-mirrors/g/1, should survive, put under the present data folder when it is read.
  const mirrorPath = '/where/the/folder/was/git-mirrors/g/1'
  updateGitLabProjectMirror(one.id, { mirrorStatus: 'error', mirrorPath, mirrorError: 'No disk.' })
  // Null clears the error of the first patch, while the path, which this patch doesn't name, has
  // to stay.
  updateGitLabProjectMirror(one.id, { mirrorStatus: 'ready', mirrorError: null, lastFetchedAt: then })
  // A patch without members must return early, as an UPDATE with no assignments isn't valid SQL.
  updateGitLabProjectMirror(one.id, {})
  updateGitLabProjectLastSyncedAt(one.id, then)
  // The three missing values fare differently: the activity date and the size stay as stored, but
  // the default branch is overwritten and comes back undefined.
  const asForGuest = { defaultBranch: undefined, lastActivityAt: undefined, repositorySizeBytes: undefined }
  upsertGitLabProjects('g', [{ ...one, ...asForGuest, name: 'Pay' }])
  expect(getGitLabProjectFromDb(one.id)).toEqual({
    ...one,
    defaultBranch: undefined,
    name: 'Pay',
    selected: true,
    mirrorStatus: 'ready',
    mirrorPath: join(dataFolder(), 'git-mirrors', 'g', '1'),
    lastFetchedAt: then,
    lastSyncedAt: then,
  })
})

test('a project that GitLab hides for an hour comes back selected, without its commits', () => {
  upsertGitLabProjects('g', [one, two])
  setSelectedGitLabProjectsInDb('g', [one.id])
  upsertGitCommits('g', [sampleCommit(1), sampleCommit(2, { projectId: two.id })])
  // With both numbers reported nothing is missing. In the next call only '2' is, so project 1 is
  // marked and its commit deleted, which leaves the one commit of project 2.
  expect(softDeleteMissingGitLabProjects('g', new Set(['1', '2']))).toBe(0)
  expect(softDeleteMissingGitLabProjects('g', new Set(['2']))).toBe(1)
  expect([getGitLabProjectFromDb(one.id), listSelectedGitLabProjectsFromDb('g')]).toEqual([undefined, []])
  expect(listGitCommitsFromDb({ connectionId: 'g' })).toHaveLength(1)
  expect(listed()).toEqual(['Project 2 false'])
  // Listing it again clears the deletion mark. The selection was never touched, so it is selected
  // at once.
  upsertGitLabProjects('g', [one])
  expect(listed()).toEqual(['Project 1 true', 'Project 2 false'])
})

test('a commit from the future is never the newest, and a project without commits has no cursor', () => {
  upsertGitLabProjects('g', [one, two])
  for (const { id } of [one, two]) updateGitLabProjectLastSyncedAt(id, then)
  // Both commits count, but the one of 2093 is passed over for the latest date, which leaves the
  // first commit's.
  upsertGitCommits('g', [sampleCommit(1), sampleCommit(2, { committedAt: '2093-01-01T00:00:00.000Z' })])
  expect(getGitCommitSyncStatsForProject(one.id)).toEqual({ commitCount: 2, latestCommittedAt: then })
  expect(getGitCommitSyncStatsForProject(two.id)).toEqual({ commitCount: 0 })
  // Only the second project loses its cursor, as it has no commits to show for it.
  healGitLabProjectSyncCursors('g')
  expect(listGitLabProjectsFromDb('g').map(({ lastSyncedAt }) => lastSyncedAt)).toEqual([then, undefined])
})

test('people are known by their number or their address, whatever the record is called', () => {
  const ada = { id: '7', displayName: 'Ada', avatarUrl: 'https://a', providerId: 'gitlab' } as const
  upsertGitLabUsers('g', [ada, { ...ada, id: 'g:gitlab-user:bo@team.example', displayName: 'Bo' }])
  // This id belongs to another prefix but ends in the same number, so it must update Ada's row and
  // not add one. It brings a username and no avatar, and the stored avatar goes with it.
  upsertGitLabUsers('g', [{ ...ada, id: 'old:gitlab-user:7', username: 'ada', avatarUrl: undefined }])
  expect(listGitLabUsersFromDb('g')).toEqual([
    { id: 'g:gitlab-user:7', displayName: 'Ada', username: 'ada', providerId: 'gitlab' },
    { ...ada, id: 'g:gitlab-user:bo@team.example', displayName: 'Bo', username: 'Bo' },
  ])
})
