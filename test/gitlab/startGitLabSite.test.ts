/*
 * Runs the GitLab site for real: commits are pushed into its repositories, then read back through
 * HTTP calls and a git clone. Each test starts a site of its own through `startSite`, which also
 * books its stop, so no data passes from one test to the next. Calls through `get` sign in as the
 * site's first account unless they bring another token.
 */
import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, onTestFinished, test } from 'vitest'
import { type GitLabSite, type SiteOptions, startGitLabSite } from './startGitLabSite'

async function startSite(options?: SiteOptions): Promise<GitLabSite> {
  const site = await startGitLabSite(options)
  onTestFinished(() => site.stop())
  return site
}

/**
 * Redirects are not followed, so that a 301 and its location can be checked.
 */
async function get(site: GitLabSite, path: string, token = site.account.token) {
  const reply = await fetch(`${site.url}/api/v4${path}`, {
    headers: { 'private-token': token },
    redirect: 'manual',
  })
  return { status: reply.status, body: await reply.json(), headers: reply.headers }
}

test('tells of commits, their files and their lines what git knows', async () => {
  const site = await startSite()
  expect((await get(site, '/projects/41/repository/commits?all=true')).body).toEqual([])
  const title = `Open the shop ${'every day '.repeat(10)}`
  const [first, second] = await site.push([
    {
      message: `${title}\n\nFor QM-1`,
      files: { 'docs/über.md': 'one\ntwo\n', 'a b.txt': 'x\n' },
      committedAt: '2026-03-01T09:00:00+02:00',
    },
    {
      message: 'Move it',
      moved: { 'docs/über.md': 'docs/on.md' },
      files: { 'a b.txt': null },
      committedAt: '2026-03-02T09:00:00+02:00',
    },
  ])
  const { body } = await get(site, '/projects/quartz%2Fshop/repository/commits?with_stats=true')
  // Newest first. The move changes no line, so the second commit counts just the deleted "x"; the
  // first adds two lines and one, 3 in all.
  expect(body).toMatchObject([
    { id: second, parent_ids: [first], stats: { additions: 0, deletions: 1, total: 1 } },
    {
      title: 'Open the shop every day every day every day every day every day every day...',
      message: `${title}\n\nFor QM-1`,
      committed_date: '2026-03-01T09:00:00.000+02:00',
      stats: { additions: 3, total: 3 },
    },
  ])
  // The first commit's 09:00 at +02:00 is 07:00:00 UTC, one second before this bound, so only the
  // second is left.
  const later = '/projects/41/repository/commits?all=true&since=2026-03-01T07:00:01.000Z'
  expect((await get(site, later)).body).toHaveLength(1)
  expect((await get(site, `/projects/41/repository/commits/${second}/diff`)).body).toMatchObject([
    { new_path: 'a b.txt', deleted_file: true, diff: '@@ -1 +0,0 @@\n-x\n' },
    { old_path: 'docs/über.md', new_path: 'docs/on.md', renamed_file: true, diff: '' },
  ])
  const [hit] = (await get(site, '/projects/41/search?scope=blobs&search=TWO')).body
  expect(hit).toMatchObject({ path: 'docs/on.md', startline: 1, data: 'one\ntwo\n' })
})

test('shows each account what it may see', async () => {
  const site = await startSite()
  const guest = { id: 8, username: 'ada', name: 'Ada', email: 'ada@example.com', token: 'glpat-ada' }
  site.users.push(guest)
  const project = site.addProject({ members: { 7: 40, 8: 10 }, earlierPaths: ['old/home'] })
  await site.push({ message: 'One', files: { a: 'a' } }, project)
  const [seen] = (
    await get(site, '/projects?membership=true&statistics=true&order_by=last_activity_at', 'glpat-ada')
  ).body
  expect(seen).toMatchObject({ id: project.id })
  // `??` reaches the statistics only when there is no default branch, so this one check demands
  // that both are missing.
  expect(seen.default_branch ?? seen.statistics).toBeUndefined()
  const commits = `/projects/${project.id}/repository/commits`
  // Access 10 is below the 20 that `mayReadCode` asks for in a private project; an unknown token
  // fails earlier, in `findCaller`.
  expect((await get(site, commits, 'glpat-ada')).status).toBe(403)
  expect((await get(site, commits, 'wrong')).status).toBe(401)
  const moved = await get(site, '/projects/old%2Fhome/repository/branches?page=1')
  expect(moved.headers.get('location')).toBe(
    `${site.url}/api/v4/projects/${project.id}/repository/branches?page=1`,
  )
})

test('lets git clone with a token for a password', async () => {
  const site = await startSite()
  await site.push({ message: 'One', files: { 'a.txt': 'real\n' } })
  const clone = (token: string) => {
    const address = site.url.replace('//', `//oauth2:${token}@`)
    return promisify(execFile)('git', [
      'clone',
      '-q',
      `${address}/quartz/shop.git`,
      join(site.folder, 'clone'),
    ])
  }
  // Both clones aim at one folder. Git removes what a failed clone has made, so the second finds
  // the place free.
  await expect(clone('wrong')).rejects.toThrow('HTTP Basic: Access denied')
  await clone(site.account.token)
  expect(await readFile(join(site.folder, 'clone', 'a.txt'), 'utf8')).toBe('real\n')
})
