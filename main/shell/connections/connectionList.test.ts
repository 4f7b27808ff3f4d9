/*
 * Checks the list of connections against a test store opened anew before each test. A provider
 * without a saved connection appears as a placeholder, and the Confluence entry follows the state
 * of the saved Jira connection.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { openTestStore } from '../../store/testing/openTestStore'
import { listConnections } from './connectionList'

beforeEach(() => void openTestStore())

const saveJira = (status: ConnectionSummary['status']) =>
  upsertConnectionToDb({
    id: 'j',
    quartzmillWorkspaceId: 'default',
    providerId: 'jira',
    displayName: 'Jira - Ada',
    baseUrl: 'https://acme.example',
    accountEmail: 'ada@acme.example',
    status,
  })

const listed = () => listConnections().map(({ id, status }) => `${id} ${status}`)

test('lists every known provider, connected or not', () => {
  const others = ['gitlab', 'anthropic', 'openrouter', 'elevenlabs', 'deepgram', 'assemblyai']
  const placeholders = others.map(providerId => `${providerId}-placeholder disconnected`)
  const confluence = 'confluence-placeholder disconnected'
  expect(listed()).toEqual(['jira-placeholder disconnected', confluence, ...placeholders])
  saveJira('error')
  // A Jira connection in error takes the place of its own placeholder but lends nothing to
  // Confluence.
  expect(listed()).toEqual(['j error', confluence, ...placeholders])
  saveJira('connected')
  // Saving again under the id `j` leaves one Jira entry. Now that it is connected, Confluence
  // takes its id from it: `confluence-j`.
  expect(listed()).toEqual(['j connected', 'confluence-j connected', ...placeholders])
  expect(listConnections()[1]).toMatchObject({
    displayName: 'Confluence',
    baseUrl: 'https://acme.example',
    accountEmail: 'ada@acme.example',
  })
})
