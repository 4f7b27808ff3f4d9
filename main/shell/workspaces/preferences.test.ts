/*
 * Checks how preferences are spread over two kinds of rows, one for the application and one for
 * each workspace, and what a change does to them. Changes go through requests or `setPreferences`,
 * while `store` and `stored` reach the rows directly. So a test can plant values that the schema
 * refuses, and tell what is kept from what is merely filled in on reading.
 */
import { beforeEach, expect, test } from 'vitest'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { getDb } from '../../store/database'
import { openTestStore } from '../../store/testing/openTestStore'
import { readPreferenceRow, writePreferenceRow } from '../../store/workspaces/preferenceRows'
import { ask } from '../testing'
import { getPreferences, setPreferences } from './preferences'

const { preferencesSetActiveSpaces, preferencesSetAgentSettings, preferencesSetTheme } = workspaceRequests

const store = (key: string, value: object) => writePreferenceRow(getDb(), key, value)
const stored = (key: string) => readPreferenceRow(getDb(), key)

beforeEach(() => void openTestStore())

test('changes exactly what was given', async () => {
  await ask(preferencesSetAgentSettings, {
    selectedModelId: 'large',
    agentScopeSprintId: 's',
    agentRailWidth: 400,
  })
  // A member given as undefined still counts as named and is cleared, while `selectedModelId`,
  // which is left out, stays.
  await ask(preferencesSetAgentSettings, { jiraAutoSyncIntervalSeconds: 900, agentScopeSprintId: undefined })
  await ask(preferencesSetActiveSpaces, { activeJiraSpaceId: 'old', activeConfluenceSpaceId: 'DOCS' })
  // Unlike the agent settings, the two active spaces are set together: leaving out the Confluence
  // one clears it.
  await ask(preferencesSetActiveSpaces, { activeJiraSpaceId: 'new' })

  expect(stored('workspace:default')).toMatchObject({
    selectedModelId: 'large',
    jiraAutoSyncIntervalSeconds: 900,
    activeJiraSpaceId: 'new',
  })
  expect(stored('workspace:default')).not.toHaveProperty('agentScopeSprintId')
  expect(stored('workspace:default')).not.toHaveProperty('activeConfluenceSpaceId')
  expect(stored('app')).toMatchObject({ agentRailWidth: 400 })

  // Both values are out of range and are refused before anything is saved, so the earlier 400 and
  // 900 stand.
  await expect(ask(preferencesSetAgentSettings, { agentRailWidth: 900 })).rejects.toThrow('agent rail width')
  expect(() => setPreferences({ jiraAutoSyncIntervalSeconds: 90_000 })).toThrow('jira auto sync interval')
  expect(getPreferences()).toMatchObject({ agentRailWidth: 400, jiraAutoSyncIntervalSeconds: 900 })
})

test('leaves what another version wrote until the user changes it', async () => {
  store('app', { appIcon: 'neon', font: 'system' })
  store('workspace:default', { theme: 'plaid', agentScopeType: 'epic', stray: 1 })

  expect(getPreferences()).toMatchObject({ appIcon: 'charcoal', theme: 'void', agentScopeType: 'space' })
  // Only the theme is named, so 'plaid' gives way and 'epic' stays, though reading showed 'space'
  // for it. The unknown `stray` is dropped once its row is written.
  await ask(preferencesSetTheme, { theme: 'void' })
  expect(stored('app')).toMatchObject({ appIcon: 'neon', font: 'system' })
  expect(stored('workspace:default')).toMatchObject({ theme: 'void', agentScopeType: 'epic' })
  expect(stored('workspace:default')).not.toHaveProperty('stray')
})

test('keeps to its workspace while another copy of the application shows another', async () => {
  // The shared row names the other copy's workspace, yet the theme must land under 'default',
  // which this copy has open.
  store('app', { lastActiveWorkspaceId: 'of the other copy' })
  store('workspace:of the other copy', { theme: 'chaos' })

  expect(await ask(preferencesSetTheme, { theme: 'glacier' })).toMatchObject({ theme: 'glacier' })
  expect(stored('workspace:of the other copy')).toEqual({ theme: 'chaos' })
  expect(stored('workspace:default')).toMatchObject({ theme: 'glacier' })
  expect(stored('app')).toMatchObject({ lastActiveWorkspaceId: 'of the other copy' })
})
