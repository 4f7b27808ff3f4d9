/*
 * Checks that preferences survive values that can't be read. Rows are written raw, past the checks
 * of the save functions, and then read or saved through the public ones. Reading puts defaults in
 * the place of bad values, while saving has to keep those values in the row until the user changes
 * them.
 */
import { beforeEach, expect, test } from 'vitest'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import { getDb } from '../database'
import { openTestStore } from '../testing/openTestStore'
import { readPreferenceRow, writePreferenceRow } from './preferenceRows'
import {
  getAppPreferencesFromDb,
  getPreferencesFromDb,
  getWorkspacePreferencesFromDb,
  savePreferencesToDb,
} from './preferences'

const store = (key: string, value: string | object) => writePreferenceRow(getDb(), key, value)
const stored = (key: string) => readPreferenceRow(getDb(), key)

beforeEach(() => void openTestStore())

test('reads what can be read, and the defaults for the rest', () => {
  store('app', {
    font: 'system',
    appIcon: 'neon',
    agentRailWidth: 900,
    theme: 'chaos',
    lastActiveWorkspaceId: 'w',
  })
  // 'comic' is no valid font. Had it been kept, it would win over the application's 'system' when
  // the two parts are merged.
  store('workspace:w', { theme: 'plaid', myJiraUserId: null, jiraAutoSyncIntervalSeconds: 60, font: 'comic' })

  // 'neon' and 900 give way to their defaults, and `theme` is dropped because it is no member of
  // the application's part.
  expect(getAppPreferencesFromDb()).toEqual({
    font: 'system',
    appIcon: 'charcoal',
    agentRailWidth: 330,
    lastActiveWorkspaceId: 'w',
  })
  expect(getWorkspacePreferencesFromDb('w')).toEqual({ jiraAutoSyncIntervalSeconds: 60 })
  expect(getPreferencesFromDb('w')).toMatchObject({
    font: 'system',
    theme: 'void',
    jiraAutoSyncIntervalSeconds: 60,
    lastActiveWorkspaceId: 'w',
  })

  // One row is broken JSON, the other valid JSON but a list; both read as absent.
  store('app', '{"font":')
  store('workspace:default', '[]')
  expect(getPreferencesFromDb('default')).toEqual(defaultPreferences)
})

test('writing preferences back leaves what could not be read, until the user changes it', () => {
  store('app', { font: 'comic', lastActiveWorkspaceId: 'w' })
  store('workspace:w', { theme: 'plaid', activeJiraSpaceId: null, agentScopeType: 'epic', stray: 1 })
  store('workspace:default', { theme: 'chaos' })

  savePreferencesToDb('w', getPreferencesFromDb('w'))
  expect(stored('app')).toMatchObject({ font: 'comic', appIcon: 'charcoal' })
  expect(stored('workspace:w')).toMatchObject({
    theme: 'plaid',
    activeJiraSpaceId: null,
    agentScopeType: 'epic',
  })
  // No schema knows `stray`, so it doesn't count as unreadable and isn't carried over.
  expect(stored('workspace:w')).not.toHaveProperty('stray')

  // Picking the default is a choice too.
  savePreferencesToDb('w', { ...getPreferencesFromDb('w'), theme: 'void', agentScopeType: 'sprint' }, [
    'theme',
  ])
  expect(stored('workspace:w')).toMatchObject({
    theme: 'void',
    activeJiraSpaceId: null,
    agentScopeType: 'sprint',
  })
  // Only the rows 'app' and 'workspace:w' were saved, so this one keeps even its unreadable theme.
  expect(stored('workspace:default')).toEqual({ theme: 'chaos' })
})
