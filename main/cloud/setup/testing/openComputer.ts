/*
 * Builds a computer for a test out of a temporary data folder, freshly loaded store modules and a
 * sync client. The order matters: the module registry is reset before the imports, and the folder
 * is named before the database opens. It has to be called within a running test, whose end closes
 * the database and deletes the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished, vi } from 'vitest'
import type { SetupRequest } from '../readCloudWorkspaces'

export type Computer = Awaited<ReturnType<typeof openComputer>>

/** Another computer, in the same process: a store of its own, and modules of its own that use it. */
export async function openComputer(deviceId: string, request: SetupRequest, readUserId: () => string) {
  const folder = mkdtempSync(join(tmpdir(), 'quartzmill-computer-'))
  // Without this the imports below would give the modules of the computer opened before, and both
  // would share one database.
  vi.resetModules()
  const { getDb, closeDb, statement } = await import('../../../store/database')
  const { CloudSetupSyncClient } = await import('../CloudSetupSyncClient')
  // Imported after the reset too, since the client's modules have a class of their own, and an
  // `instanceof` against another copy would fail.
  const { CloudUnreachable } = await import('../../account/sendToCloud')
  const store = {
    ...(await import('../../../store/teams/teams')),
    ...(await import('../../../store/teams/teamMembers')),
    ...(await import('../../../store/teams/teamAssets')),
    ...(await import('../../../store/gitlab/identityLinks')),
    ...(await import('../../../store/gitlab/gitlabUsers')),
    ...(await import('../../../store/jira/jiraUsers')),
    ...(await import('../../../store/jira/jiraProjects')),
    ...(await import('../../../store/connections/connections')),
    ...(await import('../../../store/connections/connectionReferences')),
    ...(await import('../../../store/workspaces/preferences')),
    ...(await import('../../../store/workspaces/workspaces')),
    ...(await import('../../../store/workspaces/deleteWorkspaceFromDb')),
    ...(await import('../../../store/cloud/resolveReferences')),
  }
  vi.stubEnv('QUARTZMILL_DATA_FOLDER', folder)
  const database = getDb()
  // The database is open by now. This takes back all stubbed variables, also those that the test
  // set before.
  vi.unstubAllEnvs()
  onTestFinished(() => {
    closeDb()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  })
  const openClient = (device: string, ask: SetupRequest, userId: () => string) => {
    // Whatever `ask` throws counts as an unreachable cloud, with the error as its cause; an answer
    // with a bad status is passed on.
    const reach: SetupRequest = async (path, init) => {
      try {
        return await ask(path, init)
      } catch (cause) {
        throw new CloudUnreachable({ cause })
      }
    }
    return new CloudSetupSyncClient(device, reach, userId)
  }
  return {
    ...store,
    database,
    client: openClient(deviceId, request, readUserId),
    /** What syncs for whoever signs in next on this computer. */
    openClient,
    /** All rows of a query. */
    read: <Row = Record<string, unknown>>(sql: string, ...values: unknown[]) =>
      statement<Row>(sql).all(...values),
    setPreference(workspaceId: string, name: string, value: unknown) {
      const preferences = { ...store.getWorkspacePreferencesFromDb(workspaceId), [name]: value }
      store.saveWorkspacePreferencesToDb(workspaceId, preferences, [name])
    },
  }
}
