import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { runRiskRadarPass } from '../../insights/radar/runRiskRadarPass'
import { generateBriefsForWorkspaceTeams } from '../../insights/teamBrief'
import { openInsightsStore } from '../../insights/testing'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import { testWindow } from '../testing'
import { runAutoSyncTick } from './autoSyncScheduler'
import { recordSync } from './recordSync'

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
  const finishSync = (connectionId: string) =>
    setConnectionLastSyncedAt(connectionId, new Date().toISOString())
  expect(await passes(0)).toBe(1)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(1)
  // A card that shows the flags reads them again.
  expect(page.told.map(({ channel }) => channel)).toEqual(['sync:statusChanged'])
  finishSync('c')
  expect(await passes(1)).toBe(1)
  finishSync('g')
  expect(await passes(1.01)).toBe(2)
  expect(await passes(25)).toBe(2)
  expect(await passes(25.02)).toBe(3)

  vi.mocked(runRiskRadarPass).mockRejectedValueOnce(new Error('The disk is full'))
  expect(await passes(60)).toBe(4)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(3)
})

test('looks again after a sync, and misses no code before GitLab was read', async () => {
  vi.mocked(runRiskRadarPass).mockClear()
  const start = Date.now() + 200 * 3_600_000
  const sync = () =>
    recordSync({
      run: {
        ...{ workspaceId: 'default', connectionId: 'c', providerId: 'jira', trigger: 'manual' },
        ...{ scopeType: 'provider', scopeKey: 'jira' },
      },
      connectionId: 'c',
      sync: async () => {},
      outcomeOf: () => ({ status: 'success', summary: {} }),
      unknownFailure: '',
    })
  await runAutoSyncTick(start)
  await sync()
  await runAutoSyncTick(start + 30_000)
  await runAutoSyncTick(start + 60_000)
  setConnectionLastSyncedAt('g', new Date().toISOString())
  await sync()
  await runAutoSyncTick(start + 90_000)
  const knowsCode = vi.mocked(runRiskRadarPass).mock.calls.map(([, , options]) => options?.knowsCode)
  expect(knowsCode).toEqual([false, false, true])
})
