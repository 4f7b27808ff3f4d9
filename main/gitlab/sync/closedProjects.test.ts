/*
 * Checks what a sync and the freshness check make of projects, or parts of them, that the account
 * may not read. Each test changes the rights or the clock of a test GitLab site, syncs, and looks
 * at the warnings, the stored counts and whether there is news. The steps within a test build on
 * each other, since every sync changes what the next check compares with.
 */
import { beforeEach, expect, test } from 'vitest'
import { getDb } from '../../store/database'
import { searchMergeRequestsFromDb } from '../../store/gitlab/mergeRequests'
import { openTestStore, reopenTestStore } from '../../store/testing/openTestStore'
import { checkGitLabFreshness } from './checkGitLabFreshness'
import { connect, hoursAgo, range, serveCommits, sync } from './testing'

beforeEach(() => void openTestStore())

const HOUR = 3_600_000

test('a project that is closed to the account is a warning, closed merge requests are none', async () => {
  const { site, project } = await connect()
  const closed = site.addProject({ members: { 7: 10 }, repositorySize: 1 })
  project.switchedOff = ['mergeRequests']
  await site.push({ message: 'One' })
  project.lastActivityAt = hoursAgo(9)
  // Only one request gets this empty answer, so the second sync finds the commit and no longer
  // warns about it.
  site.on(/41\/repository\/commits/, { body: [] }, 1)
  const { warnings } = await sync()
  expect(warnings?.sort()).toEqual([
    `${closed.path}: GitLab API failed (403): 403 Forbidden`,
    'quartz/shop: GitLab returned no commits (check token scopes: read_api, read_repository)',
  ])
  expect((await sync()).warnings).toEqual([`${closed.path}: GitLab API failed (403): 403 Forbidden`])
})

test('what was closed to the account is there once it is open, and until then is news once a day', async () => {
  const { site, connection, project, commits } = await connect()
  // Reversed, so that the oldest of the 600 commits is pushed first and the newest ends up on top.
  const hours = range(30, 630).reverse()
  await site.push(hours.map(made => ({ message: `C${made}`, committedAt: hoursAgo(made) })))
  project.mergeRequests = [
    {
      iid: 1,
      title: 'Pay',
      state: 'opened',
      sourceBranch: 'topic',
      targetBranch: 'main',
      authorId: 7,
      createdAt: hoursAgo(40),
      updatedAt: hoursAgo(40),
    },
  ]
  const stored = () => [commits().length, searchMergeRequestsFromDb(connection.id, '').length]
  const hasNews = async () => (await checkGitLabFreshness(connection)).freshness === 'changes_available'

  project.switchedOff = ['mergeRequests']
  project.lastActivityAt = hoursAgo(20)
  // Merge requests that the project has switched off are no warning, unlike those that the account
  // may not see.
  expect((await sync()).warnings).toBeUndefined()
  // The first run is content with the newest 500 commits. The other 100 are left to a later run.
  expect(stored()).toEqual([500, 0])
  project.members = { 7: 10 }
  project.lastActivityAt = hoursAgo(0)
  // The order matters: the check runs before the sync, which notes that the project is closed and
  // so ends the news.
  expect([await hasNews(), (await sync()).warnings?.length]).toEqual([true, 1])
  // Whatever happens in the closed project can't be read, so it is no news.
  expect(await hasNews()).toBe(false)
  // Only the site's clock moves on, by more than a day, and that alone makes the closed project
  // worth another try.
  site.now = () => Date.now() + 25 * HOUR
  expect(await hasNews()).toBe(true)
  // Open again, the project gets its remaining 100 commits. Its merge requests are still switched
  // off, so their count stays at 0.
  project.members = undefined
  await sync()
  expect([await hasNews(), stored()]).toEqual([false, [600, 0]])
  project.switchedOff = []
  site.now = () => Date.now() + 50 * HOUR
  // Another day has to pass here too before the merge requests are tried again.
  expect(await hasNews()).toBe(true)
  await sync()
  expect(stored()).toEqual([600, 1])
})

test('a fine-grained token that may not read merge requests is a warning, and news once a day', async () => {
  const { site, connection, project } = await connect()
  project.lastActivityAt = hoursAgo(20)
  site.users[0]!.lacks = ['Merge Request: Read']
  expect((await sync()).warnings).toEqual([
    'quartz/shop: merge requests: GitLab API failed (403): ' +
      'Access denied: this fine-grained token lacks the permission "Merge Request: Read".',
  ])
  // The refusal is noted by the sync, so it doesn't count as news right afterwards.
  expect((await checkGitLabFreshness(connection)).freshness).toBe('up_to_date')
})

test('what an earlier version took for read, since it was closed to the account, is read after an update', async () => {
  const { site, connection, project, commits } = await connect()
  project.lastActivityAt = hoursAgo(20)
  serveCommits(site, range(10, 1010))
  await sync()
  // Takes back what the store knows about its readings, as if an earlier version had written it.
  // Reopening the store has to notice this, so that the next sync reads back to all 1000 commits.
  getDb().exec(`UPDATE gitlab_projects SET commits_since = '';
                DELETE FROM user_preferences WHERE key = 'gitlab_readings_v1'`)
  reopenTestStore()
  expect((await checkGitLabFreshness(connection)).freshness).toBe('changes_available')
  await sync()
  expect(commits()).toHaveLength(1000)
})
