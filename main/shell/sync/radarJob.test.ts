import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { runRiskRadarPass } from '../../insights/radar/runRiskRadarPass'
import { generateBriefsForWorkspaceTeams } from '../../insights/teamBrief'
import { openInsightsStore } from '../../insights/testing'
import { upsertSyncFreshness } from '../../store/sync/syncFreshness'
import { testWindow } from '../testing'
import { runAutoSyncTick } from './autoSyncScheduler'

vi.mock('../../../platform', { spy: true })
vi.mock('../../insights/radar/runRiskRadarPass', { spy: true })
vi.mock('../../insights/teamBrief', { spy: true })

let page: ReturnType<typeof testWindow>

beforeEach(() => {
  openInsightsStore()
  page = testWindow()
  vi.mocked(openWindows).mockReturnValue([page])
})

test('runs once a day, and again as soon as Jira and GitLab were both synced', async () => {
  const start = Date.now()
  const passes = async (hours: number) => {
    await runAutoSyncTick(start + hours * 3_600_000)
    return vi.mocked(runRiskRadarPass).mock.calls.length
  }
  const finishSync = (providerId: 'jira' | 'gitlab') =>
    upsertSyncFreshness({
      ...{ workspaceId: 'default', providerId, scopeType: 'provider', scopeKey: providerId },
      ...{ freshness: 'up_to_date', lastSyncedAt: new Date().toISOString() },
    })
  expect(await passes(0)).toBe(1)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(1)
  // A card that shows the flags reads them again.
  expect(page.told.map(({ channel }) => channel)).toEqual(['sync:statusChanged'])
  finishSync('jira')
  expect(await passes(1)).toBe(1)
  finishSync('gitlab')
  expect(await passes(1.01)).toBe(2)
  expect(await passes(25)).toBe(2)
  expect(await passes(25.02)).toBe(3)

  vi.mocked(runRiskRadarPass).mockRejectedValueOnce(new Error('The disk is full'))
  expect(await passes(60)).toBe(4)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(3)
})
