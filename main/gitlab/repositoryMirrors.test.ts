/*
 * Checks cloning, fetching and looking at single commits against a test GitLab site, with a store
 * opened anew before each test. The tests push commits to the site, call the functions for a
 * stored project, and compare what the store then holds. A clone has to come before a fetch, and
 * both ask GitLab for the project again before they touch the local copy.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { upsertConnectionToDb } from '../store/connections/connections'
import { listCommitChangedPathsFromDb, upsertCommitChangedPaths } from '../store/gitlab/commitChangedPaths'
import { listGitCommitsFromDb } from '../store/gitlab/commitQueries'
import { getGitLabProjectFromDb } from '../store/gitlab/gitlabProjects'
import { openTestStore } from '../store/testing/openTestStore'
import { getGitLabCommitDiff } from './commitDiff'
import { cloneCachedGitLabProject, fetchCachedGitLabMirror } from './repositoryMirrors'
import { connectTestGitLab, storeTestProject } from './testing'

beforeEach(() => void openTestStore())

test('reads the newest commits after a clone, and later what came since', async () => {
  const connected = await connectTestGitLab()
  const { site, connection } = connected
  const { id } = storeTestProject(connected)
  const at = (minute: number) => new Date(Date.parse('2026-03-01T09:00:00Z') + minute * 60_000).toISOString()
  await site.push([1, 20, 25].map(minute => ({ message: `At ${minute}`, committedAt: at(minute) })))
  // A fetch doesn't clone by itself: with no copy on the machine it is refused.
  await expect(fetchCachedGitLabMirror(id)).rejects.toThrow('Clone this repository before fetching updates.')
  expect(await cloneCachedGitLabProject(id)).toMatchObject({ commitsIngested: 3 })
  // The newest stored commit is then the one of minute 25, so the fetch reads from minute 15 on:
  // it counts those of minutes 20, 25 and 30, and not the one of minute 1.
  await site.push({ message: 'Later', committedAt: at(30) })
  // Commits from the last ten minutes before the newest one are read again.
  expect(await fetchCachedGitLabMirror(id)).toEqual({ commitsIngested: 3 })
  // Reading two commits again adds no rows: three from the clone and one new one make four.
  expect(listGitCommitsFromDb({ connectionId: connection.id })).toHaveLength(4)
})

test('a pull asks where the project is now, and tells of a clone that has lost its past', async () => {
  const connected = await connectTestGitLab()
  const { site } = connected
  const [shop] = site.projects
  const { id } = storeTestProject(connected)
  await site.push({ message: 'One' })
  const { mirrorPath } = await cloneCachedGitLabProject(id)
  // The project moves and another takes its old path, so a fetch that trusted the stored path
  // would bring in the other project's commit. The id is what stays the same.
  Object.assign(shop!, { path: 'quartz/store', earlierPaths: ['quartz/shop'] })
  await site.push({ message: "Another project's" }, site.addProject({ path: 'quartz/shop' }))
  await site.push({ message: 'Two' })
  await fetchCachedGitLabMirror(id)
  const stored = () => getGitLabProjectFromDb(id)
  expect(stored()).toMatchObject({ pathWithNamespace: 'quartz/store', mirrorStatus: 'ready', selected: true })
  const titles = listGitCommitsFromDb({ connectionId: connected.connection.id }).map(({ title }) => title)
  expect(titles.toSorted()).toEqual(['One', 'Two'])

  // Without its pack files the copy can't be read. The failed fetch has to leave the status at
  // error, and a new clone brings it back to ready.
  rmSync(join(mirrorPath, 'objects/pack'), { recursive: true })
  await expect(fetchCachedGitLabMirror(id)).rejects.toThrow('The local copy is damaged. Clone it again.')
  expect(stored()?.mirrorStatus).toBe('error')
  await cloneCachedGitLabProject(id)
  expect(stored()?.mirrorStatus).toBe('ready')
})

test("never shows one client's token to another client's GitLab", async () => {
  const [first, second] = [await connectTestGitLab(), await connectTestGitLab()]
  // Puts the first connection into another workspace, so that its project is stored but can't be
  // reached from the active one.
  upsertConnectionToDb({ ...first.connection, quartzmillWorkspaceId: 'another client' })
  const { id } = storeTestProject(first)
  for (const attempt of [
    cloneCachedGitLabProject(id),
    fetchCachedGitLabMirror(id),
    getGitLabCommitDiff(id, 'a'),
  ])
    await expect(attempt).rejects.toThrow('GitLab project not found.')
  // Neither site was asked for anything, so no token went out: the project is looked up before any
  // work with GitLab begins.
  expect([...first.site.requests, ...second.site.requests]).toEqual([])
})

test('notes the files of a commit that is looked at, unless more are known', async () => {
  const connected = await connectTestGitLab()
  const { site, connection } = connected
  const { id } = storeTestProject(connected)
  // Each file holds its own number, so git can pair 1.txt with moved.txt by content although 2.txt
  // is deleted in the same commit.
  const files = Object.fromEntries(
    Array.from({ length: 30 }, (_, number) => [`${number}.txt`, `${number}\n`]),
  )
  const [, sha] = await site.push([
    { message: 'One', files },
    { message: 'Two', moved: { '1.txt': 'moved.txt' }, files: { '2.txt': null, '3.txt': '4' } },
  ])
  await cloneCachedGitLabProject(id)
  const commit = listGitCommitsFromDb({ connectionId: connection.id }).find(found => found.sha === sha)!
  const known = [{ path: 'old', changeType: 'added' as const }]
  // One known path is fewer than the three of the diff, so looking at the commit replaces it.
  upsertCommitChangedPaths(commit.id, known)
  expect(await getGitLabCommitDiff(id, sha!)).toHaveLength(3)
  const paths = [
    { path: '2.txt', changeType: 'deleted' },
    { path: '3.txt', changeType: 'modified' },
    { path: 'moved.txt', changeType: 'renamed' },
  ]
  expect(listCommitChangedPathsFromDb(commit.id)).toEqual(paths)

  // Now the answer has one file against three known paths, and the longer list has to stay.
  site.on(/diff/, { body: [{ new_path: 'a', diff: '' }] })
  await getGitLabCommitDiff(id, sha!)
  expect(listCommitChangedPathsFromDb(commit.id)).toEqual(paths)
})
