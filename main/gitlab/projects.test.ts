/*
 * Runs the project listing, the first selection and the repository reads against a simulated
 * GitLab whose `site` each test can change, with a store opened anew before every test. Answers
 * are altered or held back in the middle of a listing, because what may be deleted, and whether
 * anything may still be stored, depends on what happens between two requests.
 */
import { beforeEach, expect, test } from 'vitest'
import { removeConnectionFromDb } from '../store/connections/connections'
import { listGitCommitsFromDb } from '../store/gitlab/commitQueries'
import { upsertGitCommits } from '../store/gitlab/gitCommits'
import { listGitLabProjectsFromDb } from '../store/gitlab/gitlabProjects'
import { openTestStore } from '../store/testing/openTestStore'
import { sampleCommit } from '../store/testing/sampleCommit'
import { sampleGitLabProject } from '../store/testing/sampleGitLabProject'
import { listCachedGitLabProjects, refreshGitLabProjects, setSelectedGitLabProjects } from './projects'
import { getGitLabRepositoryFile, getGitLabRepositoryTree, listCachedGitLabBranches } from './repositoryFiles'
import { connectTestGitLab } from './testing'

beforeEach(() => void openTestStore())

/**
 * A higher number is a later moment, so minute(99) is more recent than the minute(1) to minute(60)
 * that the projects start with.
 */
const minute = (number: number) => new Date(Date.parse('2026-03-01') + number * 60_000).toISOString()
const selected = () => listCachedGitLabProjects().flatMap(({ name, selected }) => (selected ? name : []))

test('a push while GitLab is listed deletes nothing, a project that is gone takes its commits along', async () => {
  const { site, connection } = await connectTestGitLab()
  site.projects = []
  for (let number = 1; number <= 60; number += 1)
    site.addProject({ name: `P${number}`, repositorySize: 1, lastActivityAt: minute(number) })
  const stored = await refreshGitLabProjects()
  // Nothing was selected and no first sync was noted, so the refresh picks the five most recently
  // active of the sixty.
  expect(selected().sort()).toEqual(['P56', 'P57', 'P58', 'P59', 'P60'])
  // P1 and P2 are the least recently active, which puts both on the last page of the listing.
  const [pushed, gone] = [site.projects[0]!, site.projects[1]!]
  const idOf = ({ name }: { name: string }) => stored.find(project => project.name === name)!.id
  upsertGitCommits(connection.id, [
    sampleCommit(1, { projectId: idOf(pushed) }),
    sampleCommit(2, { projectId: idOf(gone) }),
  ])

  site.projects.splice(1, 1)
  // P1 becomes the most recent after page 1 was read and before page 2 is answered, so neither
  // page holds it. Only reading page 1 again tells it apart from P2, which is really gone.
  site.on(/projects\?.*&page=2/, (_, answer) => {
    pushed.lastActivityAt = minute(99)
    return answer()
  })
  // Of 60 projects only P2 is dropped, and its commit 2 goes with it.
  expect(await refreshGitLabProjects()).toHaveLength(59)
  expect(listGitCommitsFromDb({ connectionId: connection.id })).toMatchObject([{ title: 'Commit 1' }])
})

test('a listing that stops at its limit leaves all others as they are', async () => {
  const { site } = await connectTestGitLab()
  await refreshGitLabProjects()
  site.on(/projects\?/, ({ query }) => ({
    body: Array.from({ length: 50 }, (_, index) => {
      // Page 1 gives the ids 100 to 149 and page 2 gives 200 to 249, so no project is counted
      // twice.
      const id = Number(query.page) * 100 + index
      return { id, path_with_namespace: `many/${id}`, name: `P${id}`, web_url: `${site.url}/many/${id}` }
    }),
  }))
  // These are the 500 that were listed and the one stored before, which a listing cut short can't
  // prove missing.
  expect(await refreshGitLabProjects()).toHaveLength(501)
})

test('the page gets as much of a file as it shows, and always the way back to the default branch', async () => {
  const { site } = await connectTestGitLab()
  // With a0 to a100, 101 names sort before main, which pushes it out of the branches that GitLab
  // lists.
  const branches = Array.from({ length: 101 }, (_, index) => ({ message: 'One', branch: `a${index}` }))
  await site.push([{ message: 'One', files: { 'a.txt': 'x'.repeat(90_000) } }, ...branches])
  const [project] = await refreshGitLabProjects()
  const file = await getGitLabRepositoryFile(project!.id, 'main', 'a.txt')
  expect([file.content.length, file.length]).toEqual([12_000, 90_000])
  const listed = await listCachedGitLabBranches(project!.id)
  expect([listed.length, listed[0]]).toEqual([101, { name: 'main', default: true }])

  site.addProject({ path: 'quartz/empty' })
  const empty = (await refreshGitLabProjects()).at(-1)
  // The root of an empty repository gives an empty list, while an unknown ref in a filled one
  // still fails.
  expect(await getGitLabRepositoryTree(empty!.id, 'main')).toEqual([])
  await expect(getGitLabRepositoryTree(project!.id, 'gone')).rejects.toThrow('404 Tree Not Found')
})

test("a project is read through its own GitLab's connection only", async () => {
  expect(listCachedGitLabProjects()).toEqual([])
  expect(() => setSelectedGitLabProjects([])).toThrow('Connect GitLab before choosing projects.')
  await expect(refreshGitLabProjects()).rejects.toThrow('Connect GitLab before syncing.')
  const { site, connection } = await connectTestGitLab()
  const { id } = sampleGitLabProject(41)
  await expect(listCachedGitLabBranches(id)).rejects.toThrow('GitLab project not found.')
  await expect(getGitLabRepositoryTree(id, 'main')).rejects.toThrow('GitLab project not found in cache.')
  // An unknown project is turned down from the store alone, before GitLab is asked.
  expect(site.requests).toEqual([])

  const listing = site.hold(/projects/)
  const refreshed = refreshGitLabProjects()
  // The removal has to wait for the request, or it wouldn't meet a listing that is under way.
  await listing.arrived
  removeConnectionFromDb(connection.id)
  listing.release()
  await expect(refreshed).rejects.toThrow('Sync cancelled.')
  expect(listGitLabProjectsFromDb(connection.id)).toEqual([])
})
