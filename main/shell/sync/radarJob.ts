import type { RiskRadarRunResult } from '../../../shared/insights/radar'
import { runRiskRadarPass } from '../../insights/radar/runRiskRadarPass'
import { generateBriefsForWorkspaceTeams } from '../../insights/teamBrief'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { listSyncFreshnessForWorkspace } from '../../store/sync/syncFreshness'
import { runIfDue } from './autoSyncSchedule'
import { broadcastSyncStatus } from './broadcastSyncStatus'

const RADAR_INTERVAL_SECONDS = 86_400

/** Once a day: what is in the way, and what each team did. */
export function runRadarIfDue(workspaceId: string, now: number): Promise<void> {
  return runIfDue(radarJob(workspaceId), workspaceId, RADAR_INTERVAL_SECONDS, now, async () => {
    await runRadar(workspaceId)
    await generateBriefsForWorkspaceTeams(workspaceId, new Date())
  })
}

/** The page reads its flags again when it is told of a sync. */
export async function runRadar(workspaceId: string): Promise<RiskRadarRunResult> {
  const result = await runRiskRadarPass(workspaceId, new Date())
  broadcastSyncStatus(workspaceId)
  return result
}

/**
 * Before both of these connections were synced a pass sees half of the truth. The one after that is another job, so it
 * doesn't wait for the next day.
 */
function radarJob(workspaceId: string): string {
  const synced = listSyncFreshnessForWorkspace(workspaceId).filter(({ lastSyncedAt }) => lastSyncedAt)
  const providers = ['jira', 'gitlab'].filter(id => synced.some(({ providerId }) => providerId === id))
  if (providers.length < 2) return 'radar'
  const ids = providers.map(id => findConnectionByWorkspaceAndProviderFromDb(workspaceId, id)?.id)
  return ['radar', ...ids].join(' ')
}
