import { DAY_MS } from '../../../shared/dayMs'
import type { RiskRadarRunResult } from '../../../shared/insights/radar'
import type { SyncRun } from '../../../shared/sync/sync'
import { runRiskRadarPass } from '../../insights/radar/runRiskRadarPass'
import { generateBriefsForWorkspaceTeams } from '../../insights/teamBrief'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { takeCodeChanges } from '../../store/gitlab/codeChanges'
import { runIfDue } from './autoSyncSchedule'
import { broadcastSyncStatus } from './broadcastSyncStatus'

const RADAR_INTERVAL_SECONDS = DAY_MS / 1000

/** Workspaces to which a sync brought something since their last pass. */
const withNews = new Set<string>()

/**
 * Has risk flags looked for again after a sync that brought something: people would dismiss a flag whose reason has
 * gone, which silences it for good. GitLab is synced again and again for an hour after each push, mostly in vain, so
 * its syncs count only when code has changed.
 */
export function noteSyncForRadar({
  workspaceId,
  providerId,
}: Pick<SyncRun, 'workspaceId' | 'providerId'>): void {
  if (providerId === 'jira' || (providerId === 'gitlab' && takeCodeChanges())) withNews.add(workspaceId)
}

/**
 * Looks for risks and writes the briefs of all teams once a day. After a sync that brought something, it looks for
 * risks alone.
 */
export async function runRadarIfDue(workspaceId: string, now: number): Promise<void> {
  const options = { knowsCode: !!syncedConnectionId(workspaceId, 'gitlab') }
  await runIfDue(radarJob(workspaceId), workspaceId, RADAR_INTERVAL_SECONDS, now, async () => {
    await runRadar(workspaceId, options)
    await generateBriefsForWorkspaceTeams(workspaceId, new Date())
  })
  if (withNews.has(workspaceId))
    await runIfDue('radar after a sync', workspaceId, 1, now, async () => {
      await runRadar(workspaceId, options)
    })
}

/** The page reads its flags again when it is told of a pass. */
export async function runRadar(
  workspaceId: string,
  options?: Parameters<typeof runRiskRadarPass>[2],
): Promise<RiskRadarRunResult> {
  withNews.delete(workspaceId)
  const result = await runRiskRadarPass(workspaceId, new Date(), options)
  broadcastSyncStatus(workspaceId)
  return result
}

/**
 * Until both Jira and GitLab were synced, a pass sees half of the truth. From then on the job has another name, so that
 * the next pass doesn't wait for the next day.
 */
function radarJob(workspaceId: string): string {
  const ids = ['jira', 'gitlab'].map(providerId => syncedConnectionId(workspaceId, providerId))
  return ids.includes(undefined) ? 'radar' : ['radar', ...ids].join(' ')
}

function syncedConnectionId(workspaceId: string, providerId: string): string | undefined {
  const connection = findConnectionByWorkspaceAndProviderFromDb(workspaceId, providerId)
  return connection?.lastSyncedAt && connection.id
}
