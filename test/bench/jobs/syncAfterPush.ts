import { statSync } from 'node:fs'
import { runAutoSyncTick } from '../../../main/shell/sync/autoSyncScheduler'
import { storeSecret } from '../../../main/store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../../main/store/connections/connections'
import { databaseFile } from '../../../main/store/database'
import { listActiveRiskFlags } from '../../../main/store/insights/riskFlags'
import { getActiveWorkspaceId } from '../../../main/store/workspaces/activeWorkspace'
import { saveWorkspacePreferencesToDb } from '../../../main/store/workspaces/preferences'
import { newDataFolder, openStoreIn } from '../dataFolders'
import { fillStore, GITLAB } from '../fillStore'

const SYNCS = 60
const MINUTE_MS = 60_000

export interface HourAfterPush {
  flags: number
  writtenKb: number
}

/** Syncs each minute for the hour in which GitLab can't tell whether there was another push, as the scheduler does. */
export async function syncAfterPush(url: string, token: string): Promise<void> {
  const database = openStoreIn(newDataFolder())
  fillStore(database, { tickets: 5000, events: 25_000, commits: 0, docs: 0, comments: 0 })
  // Many tickets were finished lately, and no commit names them: that makes for many risk flags.
  database.exec(
    `UPDATE tickets SET updated_at = strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-' || (rowid % 90) || ' hours')`,
  )
  const workspaceId = getActiveWorkspaceId()
  upsertConnectionToDb({
    id: GITLAB,
    quartzmillWorkspaceId: workspaceId,
    providerId: 'gitlab',
    displayName: 'GitLab',
    baseUrl: url,
    status: 'connected',
  })
  storeSecret(GITLAB, 'personalAccessToken', token)
  saveWorkspacePreferencesToDb(workspaceId, { gitlabAutoSyncIntervalSeconds: 60 })
  database.pragma('wal_autocheckpoint = 0')
  const start = Date.now()
  /** Syncs, and answers by how many kB the store's journal has grown. All of that is written to the file once more. */
  const syncAndMeasure = async (minute: number) => {
    database.pragma('wal_checkpoint(TRUNCATE)')
    await runAutoSyncTick(start + minute * MINUTE_MS)
    return statSync(`${databaseFile()}-wal`).size / 1024
  }
  // The first syncs bring what was pushed, and read on backwards.
  for (const minute of [0, 1, 2]) await syncAndMeasure(minute)
  let writtenKb = 0
  for (let minute = 3; minute < 3 + SYNCS; minute += 1) writtenKb += await syncAndMeasure(minute)
  const figures: HourAfterPush = { flags: listActiveRiskFlags(workspaceId, new Date()).length, writtenKb }
  process.send?.(figures)
}
