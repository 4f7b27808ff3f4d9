/*
 * Checks that syncs keep to their own workspace when the user switches in the middle of one. The
 * tests hold a request at a fake site, switch workspaces while it hangs, release it, and then look
 * at what the page was told, what each site was asked and what was stored. Each test starts with a
 * new store and one window, whose list of messages is shared through the page variable.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { jiraRequests } from '../../../shared/jira/jira'
import { syncRequests, type WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { connectTestWorkspace } from '../../atlassian/testing'
import { getDb } from '../../store/database'
import { openTestStore } from '../../store/testing/openTestStore'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { ask, testWindow } from '../testing'
import { runAutoSyncTick } from './autoSyncScheduler'

// With spy, the module keeps its real behaviour, and openWindows alone is replaced below, so that
// pushed events reach the test's page.
vi.mock('../../../platform', { spy: true })

const { jiraSync, jiraListTickets, jiraRefreshProjects } = jiraRequests
const { syncNow, syncRunsList } = syncRequests
const SEARCH = 'POST /rest/api/3/search/jql'
const SPACES = 'GET /wiki/api/v2/spaces'
let page: ReturnType<typeof testWindow>

beforeEach(() => {
  openTestStore()
  page = testWindow()
  vi.mocked(openWindows).mockReturnValue([page])
})

const show = (workspaceId: string) => ask(workspaceRequests.workspacesSetActive, { workspaceId })

/** Another client's workspace, which is shown and connected to a site of its own. */
async function addClient() {
  // The workspace comes first: connectTestWorkspace is given no id, so the test counts on the new
  // workspace being the active one by then.
  const { activeWorkspace } = await ask(workspaceRequests.workspacesCreate, { name: 'Client' })
  return { ...(await connectTestWorkspace()), id: activeWorkspace.id }
}

test('two workspaces that are switched during their syncs never show anything of each other', async () => {
  const home = { ...(await connectTestWorkspace()), id: 'default' }
  await ask(jiraSync)
  const client = await addClient()
  await ask(jiraSync)
  for (const [{ site }, summary] of [
    [home, 'Ours'],
    [client, 'Theirs'],
  ] as const)
    site.addIssue({ summary })
  // Only the home site refuses its statuses. The warning this causes marks the runs of home, and
  // must not turn up among those of the client.
  home.site.on(/statuses/, 400)

  // Each round starts from the workspace that the round before switched to. The client is left
  // twice and home once, so a return to a workspace is covered as well.
  for (const [shown, next] of [
    [client, home],
    [home, client],
    [client, home],
  ] as const) {
    await show(shown.id)
    // Waiting for the held request to arrive makes sure that the switch falls in the middle of the
    // sync, not before or after it.
    const search = shown.site.hold('GET /rest/agile/1.0/board')
    const syncing = ask(syncNow)
    await search.arrived
    await show(next.id)
    // Emptied after the switch, so that progress told while the workspace was still shown doesn't
    // count.
    page.told.length = 0
    const asked = next.site.requests.length
    search.release()
    // The reply still speaks of the workspace that was asked about, although another is shown by
    // now.
    expect((await syncing).workspaceId).toBe(shown.id)
    // The page is told no progress of the sync that was left, and the shown workspace has no sync of its own.
    expect(page.told.map(({ channel }) => channel)).not.toContain('jira:syncProgress')
    expect(next.site.requests).toHaveLength(asked)
  }
  for (const [{ id, connection }, summary] of [
    [home, 'Ours'],
    [client, 'Theirs'],
  ] as const) {
    // Both workspaces are now synced to their end, as the rounds above cut their syncs short.
    await show(id)
    const status = await ask(syncNow, { force: true })
    expect((await ask(jiraListTickets)).map(({ title }) => title)).toEqual([summary])
    expect(status.freshness).toBe('up_to_date')
    const warnings = JSON.stringify(await ask(syncRunsList)).includes('status sync failed')
    expect(warnings).toBe(id === 'default')
    // DISTINCT leaves one row for each connection that holds the title, so a single id proves that
    // the ticket wasn't stored under the other connection too.
    const stored = getDb().prepare('SELECT DISTINCT connection_id FROM tickets WHERE title = ?').pluck()
    expect(stored.all(summary)).toEqual([connection.id])
  }
  // The list was last emptied in the third round, so this covers the statuses told since that
  // switch, including those of the two forced syncs.
  for (const { payload } of page.told.filter(({ channel }) => channel === 'sync:statusChanged')) {
    const { workspaceId, providers, recentRuns } = payload as WorkspaceSyncStatus
    for (const row of [...providers, ...recentRuns]) expect(row.workspaceId).toBe(workspaceId)
  }
})

test('a site that no longer answers holds up nobody but those who ask it', async () => {
  const home = await connectTestWorkspace()
  const dead = home.site.hold('GET /rest/api/3/project/search')
  // Several requests hang at once, so that anything they shared with the other site would be used
  // up.
  const asked = Array.from({ length: 8 }, () => ask(jiraRefreshProjects))
  await dead.arrived
  const client = await addClient()
  client.site.addIssue()
  await ask(jiraSync)
  expect(await ask(jiraListTickets)).toHaveLength(1)
  // Released only after the client's sync has finished, which shows that it didn't wait for the
  // hanging site.
  dead.release()
  await Promise.all(asked)
})

test.each(['"Sync now"', 'the scheduler'])(
  '%s stops where the user has switched to another workspace',
  async who => {
    const home = await connectTestWorkspace()
    await ask(jiraSync)
    // Each round moves the clock on by 60 seconds, twice this interval, so that the scheduler
    // finds a sync due.
    saveWorkspacePreferencesToDb('default', {
      jiraAutoSyncIntervalSeconds: 30,
      confluenceAutoSyncIntervalSeconds: 30,
    })
    const client = await addClient()
    let now = Date.now()
    const start = () => (who === '"Sync now"' ? ask(syncNow) : runAutoSyncTick(now))
    // Held at the issue search, the sync must not go on to the projects, so 0 project requests are
    // expected. Held at the projects, the 1 request counted is the held one itself, and the spaces
    // must not follow.
    for (const [step, goesOn] of [
      [SEARCH, false],
      ['GET /rest/api/3/project/search', true],
    ] as const) {
      await show('default')
      home.site.addIssue()
      // Cleared for each round, or the requests of the first sync would be counted too.
      home.site.requests = []
      now += 60_000
      const request = home.site.hold(step)
      const syncing = start()
      await request.arrived
      await show(client.id)
      request.release()
      await syncing
      expect(home.site.asked('GET /rest/api/3/project/search')).toHaveLength(goesOn ? 1 : 0)
      expect(home.site.asked(SPACES)).toEqual([])
    }
    // Showing the client twice has started nothing at its site either.
    expect(client.site.requests).toEqual([])
  },
)
