/*
 * Opens the whole settings window on its sync tab in a browser and checks what a user would see
 * there. Each test first puts a false bridge on the window and then draws, because the tab
 * subscribes and asks as soon as it appears. Some tests then push statuses by hand through the
 * listener that the tab registered, which lets them set the order in which news and answers
 * arrive.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { SyncFreshness, SyncRun, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { connectionOf, statusOf } from '../../model/testing/connections'
import { SettingsModal } from '../SettingsModal'
import { answerWith, button, freshPage, quietSettings, show } from '../testing/settingsPage'

// Registers its hooks at the top level of the module, so they hold for every test below.
freshPage()

/** Times of the current year are written without it. */
const thisYear = new Date().getFullYear()

/**
 * A run of Jira that is still going, as it has no finishedAt. Its start carries no time zone, so
 * JavaScript reads it as local time, and the expected 'Mar 5, 3:07 PM' doesn't hang on the zone of
 * the machine.
 */
const runOf = (fields: Partial<SyncRun>): SyncRun => ({
  id: 'run',
  workspaceId: 'northgate',
  providerId: 'jira',
  scopeType: 'provider',
  scopeKey: 'jira',
  trigger: 'background',
  status: 'running',
  startedAt: `${thisYear}-03-05T15:07:00`,
  summary: {},
  ...fields,
})
/**
 * The id is that of the active workspace in quietSettings. With another id, a pushed status would
 * be ignored.
 */
const here = (freshness: WorkspaceSyncStatus['freshness'], fields: Partial<WorkspaceSyncStatus> = {}) =>
  statusOf(freshness, { workspaceId: 'northgate', ...fields })
/**
 * The sync center is the first section of the panel, so its title is the first heading of this
 * level.
 */
const heading = () => page.getByRole('heading', { level: 4 }).first()

/**
 * Draws the tab over the given bridge and returns a function that pushes a status to it. The
 * bridge is spread last, so a test can replace the empty list of runs.
 */
function openSyncTab(bridge: Parameters<typeof answerWith>[0], props: Partial<typeof quietSettings> = {}) {
  // Does nothing until the tab has subscribed and put its own listener here.
  let push: (status: WorkspaceSyncStatus) => void = () => {}
  answerWith({
    listSyncRuns: async () => [],
    onSyncStatusChanged(listener) {
      push = listener
      return () => {}
    },
    ...bridge,
  })
  show(<SettingsModal {...quietSettings} activeTab="sync" {...props} />)
  // Looks push up at each call. Returning push itself would hand out whatever it held at that
  // moment, and miss a listener that registers later.
  return (status: WorkspaceSyncStatus) => push(status)
}

test('what is told counts, unless it is older or about another workspace', async () => {
  // Holds the first answer back, so that a pushed status can overtake it.
  const asked = heldAnswer<WorkspaceSyncStatus>()
  const push = openSyncTab({
    getSyncStatus: () => asked.answer,
    // The first run has no end and is shown by its start, 3:07 PM. The second is shown by its end,
    // 3:09 PM.
    listSyncRuns: async () => [
      runOf({}),
      runOf({ id: 'b', status: 'partial', finishedAt: `${thisYear}-03-05T15:09` }),
    ],
  })
  // No status is known yet, so the title falls back to its general wording.
  await expect.element(heading()).toHaveTextContent('Sync status')
  push(here('changes_available'))
  // Belongs to another workspace. If it were taken, the title would read 'syncing'.
  push(statusOf('syncing', { workspaceId: 'client' }))
  // This answer was asked for before the push, so it is the older news and must not replace
  // 'changes available'.
  asked.give(here('up_to_date'))
  await expect.element(page.getByText('background · partial')).toBeVisible()
  await expect.element(heading()).toHaveTextContent('changes available')
  expect([...document.querySelectorAll('time')].map(time => time.textContent)).toEqual([
    'Mar 5, 3:07 PM',
    'Mar 5, 3:09 PM',
  ])
})

test('a failed sync keeps the status shown before, and a good one takes the banner away', async () => {
  // Text stands for what failed, and undefined for success: the first click fails and later ones
  // go well.
  const onSyncNow = vi.fn().mockResolvedValueOnce('No route to Jira.').mockResolvedValue(undefined)
  const push = openSyncTab(
    { getSyncStatus: async () => here('unknown', { lastCheckedAt: `${thisYear}-03-05T15:07` }) },
    { onSyncNow },
  )
  await expect.element(page.getByText('Last checked Mar 5, 3:07 PM · last synced never')).toBeVisible()
  await expect.element(page.getByText('No sync checks have run for this workspace yet.')).toBeVisible()
  await button('Sync now').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('No route to Jira.')
  // A failed sync sets only the banner and leaves the status alone.
  await expect.element(heading()).toHaveTextContent('unknown')
  await button('Sync now').click()
  // Pushed by hand, because a sync doesn't read the status again by itself.
  push(here('up_to_date'))
  await expect.element(heading()).toHaveTextContent('up to date')
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

// The two rows take the two ways through listProviders: a provider that was checked has its
// freshness overruled, and one without a check is added from its connection.
test.each([
  [
    'although a check finds no news',
    'up_to_date',
    [{ id: 'jira', providerId: 'jira', freshness: 'up_to_date' }],
  ],
  ['although there was no check yet', 'unknown', []],
] as const)('a sync that failed is told with its reason, %s', async (_, freshness, providers) => {
  const connection = { ...connectionOf('jira'), syncFails: true, syncFailure: 'Jira refused the token.' }
  // The cast is needed because the rows are constant, and so read-only, and give only some fields
  // of a SyncFreshness.
  openSyncTab(
    { getSyncStatus: async () => here(freshness, { providers: providers as unknown as SyncFreshness[] }) },
    { connections: [connection] },
  )
  await expect.element(heading()).toHaveTextContent('needs attention')
  await expect.element(page.getByText('Jira refused the token.')).toBeVisible()
})

test("a status that can't be read is not told as that of a workspace that was never synced", async () => {
  openSyncTab({ getSyncStatus: () => Promise.reject(new Error('The disk is full.')) })
  await expect.element(page.getByRole('alert')).toHaveTextContent('Unable to load sync status.')
  // This looks just once, without waiting. It has to come after the alert, which shows that the
  // reading has already failed.
  expect(document.body.textContent).not.toMatch(/never|No sync checks/)
})

test("Jira's spaces that can't be read again say why beside the button", async () => {
  const onRefreshProjects = () => Promise.reject(new Error('Jira is away.'))
  // Jira has to be connected here, or the refresh button would be disabled.
  openSyncTab({ getSyncStatus: async () => here('unknown') }, { jiraConnected: true, onRefreshProjects })
  await button('Refresh projects').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Jira is away.')
})

test('one cadence sets all three intervals', async () => {
  const save = vi.fn(async () => {})
  // Wraps the reason in the prefix that Electron puts before an error from a remote call. The
  // pattern at the end is anchored on both sides, so the test fails if any of the prefix is shown.
  const fail = async () => {
    throw new Error("Error invoking remote method 'preferences:setAgentSettings': Error: database is locked")
  }
  openSyncTab(
    { getSyncStatus: async () => here('unknown') },
    { onJiraAutoSyncChange: save, onGitLabAutoSyncChange: save, onConfluenceAutoSyncChange: fail },
  )
  await page.getByLabelText('Automatic sync').click()
  await page.getByRole('option', { name: 'Aggressive freshness' }).click()
  // Both other intervals are saved as 60 although the third fails, since none waits for another.
  expect(save.mock.calls).toEqual([[60], [60]])
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^database is locked$/)
})

test.each([
  [true, 'Run Sync Jira to load projects and tasks.', 'Refresh docs to load Confluence pages.'],
  [false, 'Connect Jira first.', 'Connect Jira to reuse Atlassian credentials for Confluence.'],
])('with Jira connected: %s', async (jiraConnected, projects, docs) => {
  openSyncTab({ getSyncStatus: async () => here('unknown') }, { jiraConnected })
  await expect.element(page.getByText(projects)).toBeInTheDocument()
  await expect.element(page.getByText(docs)).toBeInTheDocument()
  const refresh = [button('Refresh projects'), button('Refresh Confluence docs')]
  // Without Jira both buttons are disabled, also the one for Confluence, which uses the same
  // credentials.
  expect(refresh.map(each => each.element().matches(':disabled'))).toEqual([!jiraConnected, !jiraConnected])
})
