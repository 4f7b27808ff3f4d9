/*
 * Checks which stored commits are listed for a person, by matching names and addresses, since a
 * commit names no user. The store is filled in order with a connection, its users and their
 * commits, and then read through the cached list.
 */
import { expect, test } from 'vitest'
import { upsertConnectionToDb } from '../store/connections/connections'
import { upsertGitCommits } from '../store/gitlab/gitCommits'
import { listGitLabUsersFromDb, upsertGitLabUsers } from '../store/gitlab/gitlabUsers'
import { openTestStore } from '../store/testing/openTestStore'
import { sampleCommit } from '../store/testing/sampleCommit'
import { listCachedGitLabCommits } from './cachedCommits'

test('the commits of a person are those under each of their names, and nobody else has them', () => {
  openTestStore()
  upsertConnectionToDb({
    id: 'g',
    quartzmillWorkspaceId: 'default',
    providerId: 'gitlab',
    displayName: 'GitLab',
    status: 'connected',
  })
  upsertGitLabUsers('g', [
    { id: '1', displayName: 'Éva Kis', username: 'eva', email: 'eva@team.example', providerId: 'gitlab' },
    { id: '2', displayName: 'Bo', providerId: 'gitlab' },
    { id: '3', displayName: 'Cy', providerId: 'gitlab' },
  ])
  upsertGitCommits('g', [
    sampleCommit(1, { authorName: 'root', authorEmail: 'EVA@team.example' }),
    sampleCommit(2, { authorName: 'éva kis', authorEmail: 'eva@home.example' }),
    sampleCommit(3, { authorName: 'root', authorEmail: 'bo@home.example' }),
    sampleCommit(4, { authorName: 'Bo', authorEmail: undefined }),
  ])
  // The users come back as Bo, Cy, Éva, not in the order they were stored.
  const [bo, cy, eva] = listGitLabUsersFromDb('g').map(({ id }) => id)
  const titlesOf = (...authorUserIds: string[]) =>
    listCachedGitLabCommits({ authorUserIds }).map(({ title }) => title)
  expect(titlesOf(eva!)).toEqual(['Commit 2', 'Commit 1'])
  expect(titlesOf(bo!)).toEqual(['Commit 4'])
  // A person without commits gets none, whereas naming nobody at all lifts the filter and gives
  // all four.
  expect(titlesOf(cy!)).toEqual([])
  expect(titlesOf()).toHaveLength(4)
})
