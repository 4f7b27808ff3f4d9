/*
 * Drives the GitLab client against a test site and checks both what it asks for and the records it
 * makes of the replies. Each test starts with a fresh store and then connects to a site of its
 * own, because the connection and access from that step go into each call. Pushed commits show the
 * ordinary path, while replies set by hand show full pages, empty pages and missing fields.
 */
import { beforeEach, expect, test } from 'vitest'
import type { CloudProviderAccess } from '../../http/providerAccess'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestGitLab } from '../testing'
import { getGitLabCommit, listGitLabCommitDiff, listGitLabCommits } from './commits'
import { listGitLabMergeRequests } from './mergeRequests'
import { listGitLabProjectMembers, listGitLabProjects } from './projects'
import {
  getGitLabRepositoryFile,
  listGitLabBranches,
  listGitLabRepositoryTree,
  searchGitLabProjectBlobs,
} from './repository'

beforeEach(() => void openTestStore())

test('lists up to 500 projects, for a lease those of its group or person', async () => {
  const { site, connection, access } = await connectTestGitLab()
  const [shop] = await listGitLabProjects({ connection, access })
  expect(shop).toMatchObject({
    id: `${connection.id}:gitlab-project:41`,
    source: { externalId: '41', url: `${site.url}/quartz/shop` },
    cloneUrlHttps: `${site.url}/quartz/shop.git`,
    defaultBranch: 'main',
    lastActivityAt: '2026-01-01T09:00:00.000Z',
  })
  // A full page of 50 never signals the end of the list, so the loop runs until its limit: 10
  // pages of 50 make 500.
  const page = Array.from({ length: 50 }, (_, id) => ({ id }))
  site.on(/projects/, { body: page })
  // Forgets the requests of the first listing, which would otherwise be counted among the ten
  // pages.
  site.requests = []
  expect(await listGitLabProjects({ connection, access })).toHaveLength(500)
  expect(site.requests.map(({ query }) => query.page)).toEqual(
    Array.from({ length: 10 }, (_, i) => `${i + 1}`),
  )

  // An empty page ends the loop after one request, which leaves one path for each lease below.
  site.on(/projects/, { body: [] })
  site.requests = []
  const apiBase = `${site.url}/api/v4`
  // The slash in "a/b" must be sent as %2F, or the owner would be split into two parts of the
  // path.
  const lease = { mode: 'bearer', accessToken: access, apiBase, capability: 'gitlab-read' }
  for (const resourceType of ['gitlab-group', 'gitlab-user'])
    await listGitLabProjects({
      connection,
      access: { ...lease, resource: { externalId: 'a/b', resourceType } } as CloudProviderAccess,
    })
  expect(site.requests.map(({ path }) => path)).toEqual([
    '/api/v4/groups/a%2Fb/projects',
    '/api/v4/users/a%2Fb/projects',
  ])
})

test('reads commits with UTC times, whole titles and their lines, and a moved project by its number', async () => {
  // What remains beside the site, the connection and the access, is what the client's functions
  // take as their first argument.
  const { site, ...read } = await connectTestGitLab()
  // The title has 124 characters. It is taken from the first line of the message, as GitLab cuts
  // the title it sends.
  const title = `QM-1 ${'Open the shop every day '.repeat(5)}`.trim()
  const [sha] = await site.push({
    message: `${title}\n\nAt nine.`,
    files: { 'docs/a b.md': 'ü\ntwo\nthree\nneedle\n' },
    committedAt: '2026-03-01T09:00:00+02:00',
  })
  const [project] = await listGitLabProjects(read)
  // The project was read before the move, so its record still has the old path. The calls below
  // find it by its number, 41.
  site.projects[0]!.path = 'quartz/moved'
  const [commit] = await listGitLabCommits(read, project!, { allBranches: true })
  expect(commit).toMatchObject({
    sha,
    title,
    message: `${title}\n\nAt nine.`,
    committedAt: '2026-03-01T07:00:00.000Z',
    authorEmail: 'robin@example.com',
    linesAdded: 4,
    linesDeleted: 0,
  })
  // The space and the capitals are removed before the request, so a pasted hash finds the same
  // commit.
  expect(await getGitLabCommit(read, project!, ` ${sha!.toUpperCase()}`)).toEqual(commit)
  // The commit was made at 09:00 with an offset of two hours, so at 07:00:00 UTC, one second
  // before this bound.
  expect(await listGitLabCommits(read, project!, { since: '2026-03-01T07:00:01.000Z' })).toEqual([])

  const [file] = await listGitLabCommitDiff(read, project!, sha!)
  expect(file).toMatchObject({ newPath: 'docs/a b.md', newFile: true })
  expect(await listGitLabRepositoryTree(read, project!, 'main')).toMatchObject([
    { name: 'docs', type: 'tree' },
  ])
  expect(await listGitLabRepositoryTree(read, project!, 'main', 'docs')).toMatchObject([{ type: 'blob' }])
  // The "ü" takes two bytes in UTF-8, so it shows whether the bytes of the file are decoded as
  // such.
  expect(await getGitLabRepositoryFile(read, project!, 'main', 'docs/a b.md')).toMatchObject({
    content: 'ü\ntwo\nthree\nneedle\n',
    encoding: 'text',
  })
  expect(await listGitLabBranches(read, project!)).toMatchObject([{ name: 'main', default: true }])
  expect(await searchGitLabProjectBlobs(read, project!, 'needle')).toEqual([
    { path: 'docs/a b.md', ref: 'main', snippet: 'two\nthree\nneedle', startLine: 2 },
  ])
})

test('reads merge requests and members, with what stands in for what a reply lacks', async () => {
  const { site, ...read } = await connectTestGitLab()
  const [project] = await listGitLabProjects(read)
  // The reply has no title and no address, its description is null and its state is unknown, so
  // each of these takes its substitute.
  site.on(/merge_requests/, {
    body: [
      {
        iid: 3,
        state: 'merging',
        description: null,
        merged_at: null,
        created_at: '2026-03-01T09:00:00+02:00',
      },
    ],
  })
  expect(await listGitLabMergeRequests(read, project!)).toMatchObject([
    {
      id: `${read.connection.id}:gitlab-mr:41:3`,
      title: '!3',
      description: '',
      state: 'opened',
      createdAt: '2026-03-01T07:00:00.000Z',
      webUrl: `${site.url}/quartz/shop/-/merge_requests/3`,
    },
  ])
  expect(await listGitLabProjectMembers(read, project!)).toMatchObject([
    { id: `${read.connection.id}:gitlab-user:7`, displayName: 'Robin Ferrer', username: 'robin' },
  ])
})
