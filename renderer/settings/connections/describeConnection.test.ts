/*
 * Pins what `describeConnection` answers for combinations of provider, status, `authMode` and
 * cloud capability. The table of cases checks the connected flag, the text and the action, always
 * signed in; the second test covers `reconnectable` and what changes when signed out. Providers
 * are looked up by id in the shared list, so a change to how one of them is connected can change
 * the results here.
 */
import { expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { ShownConnection } from '../../model/ShownConnection'
import { describeConnection, type ManagedCapability } from './describeConnection'

/**
 * `more` is laid over a bare connection, except for `capability`, which is taken out and passed as
 * an argument of its own. An undefined `action` means that the row must offer none.
 */
type Case = [
  providerId: string,
  status: ConnectionSummary['status'],
  more: Partial<ShownConnection> & { capability?: Partial<ManagedCapability> },
  connected: boolean,
  text: string,
  action?: string,
]

// The flag can differ from the status: 'assemblyai' is 'disconnected' yet counts as connected,
// because its capability is available.
test.each<Case>([
  ['jira', 'connected', {}, true, 'Legacy local', 'disconnect'],
  ['jira', 'connected', { accessLost: true }, true, 'Needs attention', 'disconnect'],
  ['jira', 'connected', { syncFails: true }, true, 'Needs attention', 'disconnect'],
  ['jira', 'error', {}, false, 'Not connected', 'connect'],
  ['jira', 'connected', { authMode: 'cloud' }, true, 'Cloud managed · Healthy', 'manage'],
  ['gitlab', 'error', { authMode: 'cloud' }, false, 'Needs attention', 'manage'],
  ['openrouter', 'connected', {}, true, 'Healthy', 'disconnect'],
  ['openrouter', 'disconnected', {}, false, 'Not connected', 'connect'],
  ['confluence', 'connected', {}, true, 'Healthy', undefined],
  ['anthropic', 'disconnected', {}, false, 'Not connected', undefined],
  ['elevenlabs', 'disconnected', {}, false, 'Checking QuartzMill Cloud…', 'manage'],
  [
    'deepgram',
    'disconnected',
    { capability: { available: false, reason: 'desktop_rollout_disabled' } },
    false,
    'QuartzMill Cloud · desktop_rollout_disabled',
    'manage',
  ],
  [
    'deepgram',
    'disconnected',
    { capability: { available: false } },
    false,
    'QuartzMill Cloud · Unavailable',
    'manage',
  ],
  [
    'assemblyai',
    'disconnected',
    { capability: { available: true } },
    true,
    'Provided by QuartzMill Cloud',
    'manage',
  ],
])('%s, %s, %o', (providerId, status, { capability, ...fields }, connected, text, action) => {
  // `fields` is spread last so that a case can override the defaults.
  const connection = { id: '', quartzmillWorkspaceId: '', displayName: '', providerId, status, ...fields }
  const row = describeConnection(connection, true, capability as ManagedCapability)
  expect([row.connected, row.status.text, row.action]).toEqual([connected, text, action])
})

test('a connection of the cloud can be made anew, with a token or to another site', () => {
  const connection = { id: '', quartzmillWorkspaceId: '', displayName: '', status: 'connected' as const }
  const offered = (providerId: string, authMode?: 'cloud') =>
    describeConnection({ ...connection, providerId, authMode }, true).reconnectable
  // Both conditions are needed, a connection through the cloud and a provider that takes a token.
  // The local Jira connection fails the first.
  expect([
    offered('jira', 'cloud'),
    offered('gitlab', 'cloud'),
    offered('jira'),
    offered('elevenlabs'),
  ]).toEqual([true, true, false, false])
  // The status is still 'connected', but a connection through the cloud is healthy only while
  // signed in, so the text turns to "Needs attention".
  const signedOut = describeConnection({ ...connection, providerId: 'jira', authMode: 'cloud' }, false)
  expect(signedOut).toMatchObject({
    action: 'sign-in',
    reconnectable: true,
    status: { text: 'Needs attention' },
  })
})
