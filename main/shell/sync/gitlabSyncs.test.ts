/*
 * Drives GitLab syncs through the page's own requests, against a test GitLab site, a new test
 * store and one test window that stands in for the open windows. The first test takes a manual
 * sync through refusal, cancellation and success, then reads back the stored runs. The second
 * repeats "Sync now" while the project's activity, the selection and the site's answers change,
 * and compares the number of runs with the freshness shown.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { gitlabRequests } from '../../../shared/gitlab/gitlab'
import { jiraRequests } from '../../../shared/jira/jira'
import { syncRequests } from '../../../shared/sync/sync'
import { connectTestGitLab } from '../../gitlab/testing'
import { listRecentSyncRuns } from '../../store/sync/syncRuns'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask, testWindow } from '../testing'

vi.mock('../../../platform', { spy: true })

let page: ReturnType<typeof testWindow>

beforeEach(() => {
  openTestStore()
  page = testWindow()
  vi.mocked(openWindows).mockReturnValue([page])
})

test('the page starts one sync at a time, follows it and stops it', async () => {
  await expect(ask(gitlabRequests.gitlabSync)).rejects.toThrow('Connect GitLab before syncing.')
  const { site } = await connectTestGitLab()
  const [project] = await ask(gitlabRequests.gitlabRefreshProjects)
  // Holding the commits request keeps this sync under way, so the second start and both cancel
  // requests below meet a running sync.
  const held = site.hold(/commits/)
  const syncing = ask(gitlabRequests.gitlabSync, { projectIds: [project!.id] })
  await held.arrived
  await expect(ask(gitlabRequests.gitlabSync)).rejects.toThrow('A GitLab sync is already running')
  expect(await ask(jiraRequests.jiraCancelSync)).toEqual({ cancelled: false })
  expect(await ask(gitlabRequests.gitlabCancelSync)).toEqual({ cancelled: true })
  held.release()
  expect(await syncing).toMatchObject({ cancelled: true })
  expect(await ask(gitlabRequests.gitlabSync)).toMatchObject({ selectedProjects: [{ id: project!.id }] })

  const summary = { projects: 1, selectedProjects: 1, commitsSynced: 0, linksCreated: 0 }
  // Newest run first. The start that was refused because a sync was running left no run, since the
  // slot is claimed before anything is recorded.
  expect(listRecentSyncRuns('default')).toMatchObject([
    { status: 'success', scopeType: 'provider', scopeKey: 'gitlab', summary },
    { status: 'cancelled', scopeType: 'gitlab-project', scopeKey: project!.id, summary },
    { status: 'failed', errorMessage: 'Connect GitLab before syncing.' },
  ])
})

test('"Sync now" looks for news first, and leaves in peace who unticked all projects', async () => {
  const { site } = await connectTestGitLab()
  const [project] = site.projects
  // Two hours ago (7,200,000 ms), so the second "Sync now" finds no activity since the first one
  // and adds no run.
  project!.lastActivityAt = new Date(Date.now() - 7_200_000).toISOString()
  const syncNow = async () => {
    const { recentRuns, providers } = await ask(syncRequests.syncNow)
    return [recentRuns.length, providers[0]?.freshness]
  }
  expect(await syncNow()).toEqual([1, 'up_to_date'])
  expect(page.told.map(({ channel }) => channel)).toContain('gitlab:syncProgress')
  expect(await syncNow()).toEqual([1, 'up_to_date'])
  project!.lastActivityAt = new Date().toISOString()
  expect(await syncNow()).toEqual([2, 'up_to_date'])
  await ask(gitlabRequests.gitlabSetSelectedProjects, { projectIds: [] })
  expect(await syncNow()).toEqual([2, 'unknown'])

  site.on(/projects/, 404)
  // A check that fails is kept as a warning and starts no sync, so the count stays at 2.
  expect(await syncNow()).toEqual([2, 'needs_attention'])
})
