/*
 * Drives the setup sync actions through an opened shell with a stubbed bridge, and checks what the
 * store holds afterwards. Held answers let a test act while a sync waits, such as closing the
 * settings or saving a theme, before it gives the result. After its answer a sync rereads the
 * setup and looks whether the session has ended, so each test awaits the action before it checks
 * the final state.
 */
import { expect, test } from 'vitest'
import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'
import type { Team } from '../../../shared/teams/teams'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import { sampleSetup } from '../../account/testing/sampleSetup'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { bootstrapOf, openShell } from '../testing/openShell'

const team = { id: 'harbour', name: 'Harbour' } as Team
const idle: CloudSetupSyncStatus = { ...sampleSetup, status: 'idle', conflicts: [] }

test('what came down is shown, also when the account was left meanwhile', async () => {
  const sync = heldAnswer<CloudSetupSyncStatus>()
  const preferences = { ...defaultPreferences, theme: 'glacier' as const }
  const { store, actions } = openShell(
    {
      // The status `syncing` makes checkSetupSync go on to syncSetup, so the held answer of
      // syncCloudSetupNow is what ends the check.
      getCloudSetupSyncStatus: async () => ({ ...idle, status: 'syncing' }),
      syncCloudSetupNow: () => sync.answer,
      listTeams: async () => [team],
      bootstrap: async () =>
        bootstrapOf('home', {
          preferences,
          activeWorkspace: { id: 'home', name: 'Ferries', slug: 'ferries' },
        }),
    },
    { selectedTicketId: 'read', settingsModalOpen: true },
  )
  const checked = actions.checkSetupSync()
  store.set({ settingsModalOpen: false })
  sync.give(idle)
  await checked
  expect(store.get()).toMatchObject({
    setupSync: idle,
    root: { activeWorkspace: { name: 'Ferries' } },
    preferences,
    teams: [team],
    settingsModalOpen: false,
  })
})

test('a change that is saved while the lists are read stays', async () => {
  const payloads = [
    heldAnswer<ReturnType<typeof bootstrapOf>>(),
    heldAnswer<ReturnType<typeof bootstrapOf>>(),
  ]
  const chosen = { ...defaultPreferences, theme: 'glacier' as const }
  // Each call of bootstrap takes the next answer, so the order of the calls decides which payload
  // they get. There are two; a third call would get undefined.
  const asked = payloads.map(({ answer }) => answer)
  const { store, actions } = openShell({
    syncCloudSetupNow: async () => idle,
    bootstrap: () => asked.shift()!,
    setTheme: async () => chosen,
  })
  const synced = actions.syncSetup()
  await actions.handleWorkspaceThemeChange('glacier')
  payloads[0]!.give(bootstrapOf('home'))
  payloads[1]!.give(bootstrapOf('home', { preferences: chosen }))
  await synced
  expect(store.get().preferences?.theme).toBe('glacier')
})

test('a refused adoption leaves the state before it, and says why', async () => {
  const { store, actions } = openShell(
    {
      adoptCloudSetupWorkspace: () => Promise.reject(new Error('This cloud workspace already belongs to A.')),
    },
    { setupSync: idle },
  )
  const adopted = actions.adoptSetup({ workspaceId: 'home', mode: 'create' })
  // Readable without a wait, since sync sets this before its first await. The refusal then puts
  // back the `idle` status that was kept from before.
  expect(store.get().setupSync?.status).toBe('syncing')
  await adopted
  expect(store.get()).toMatchObject({
    setupSync: idle,
    setupSyncFailure: 'This cloud workspace already belongs to A.',
  })
})

test('a session that the cloud ended during a sync gives way to a sign-in', async () => {
  const { store, actions } = openShell(
    {
      // A sync that answers `signed_out` makes noticeSessionEnd check the account, and that
      // replaces the signed-in state which the store starts with.
      syncCloudSetupNow: async () => ({ ...idle, status: 'signed_out' }),
      getCloudAuthState: async () => ({ status: 'signed_out', storageMode: 'persistent' }),
    },
    { setupSync: idle, cloudAccount: { status: 'signed_in', storageMode: 'persistent' } },
  )
  await actions.syncSetup()
  expect(store.get().cloudAccount?.status).toBe('signed_out')
})
