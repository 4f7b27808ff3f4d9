/*
 * Checks when an auto-sync tick starts a risk radar pass, and that briefs follow it. Time is moved
 * by handing runAutoSyncTick a later moment; the other occasions come from the sync times of the
 * connections 'c' and 'g' and from runs finished through recordSync. The spied functions still do
 * their real work while their calls are counted. The later tests start 200 and 400 hours ahead,
 * beyond the moments that earlier ones used.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { runRiskRadarPass } from '../../insights/radar/runRiskRadarPass'
import { generateBriefsForWorkspaceTeams } from '../../insights/teamBrief'
import { openInsightsStore } from '../../insights/testing'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import { upsertCommitChangedPaths } from '../../store/gitlab/commitChangedPaths'
import { upsertCommitTicketLinks } from '../../store/gitlab/commitTicketLinks'
import { deleteGitCommitsByIds, upsertGitCommits } from '../../store/gitlab/gitCommits'
import { upsertGitLabMergeRequests } from '../../store/gitlab/mergeRequests'
import { upsertMrTicketLinks } from '../../store/gitlab/mrTicketLinks'
import { sampleCommit } from '../../store/testing/sampleCommit'
import { sampleMergeRequest } from '../../store/testing/sampleMergeRequest'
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
  // Returns the total of passes so far, not those of this tick, so an unchanged number means that
  // the tick started none. An hour is 3,600,000 ms.
  const passes = async (hours: number) => {
    await runAutoSyncTick(start + hours * 3_600_000)
    return vi.mocked(runRiskRadarPass).mock.calls.length
  }
  const finishSync = (connectionId: string) =>
    setConnectionLastSyncedAt(connectionId, new Date().toISOString())
  expect(await passes(0)).toBe(1)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(1)
  // This tells a card that shows the flags to read them again.
  expect(page.told.map(({ channel }) => channel)).toEqual(['sync:statusChanged'])
  // One newly synced connection is not enough: the total stays at 1 until 'g' has followed.
  finishSync('c')
  expect(await passes(1)).toBe(1)
  finishSync('g')
  expect(await passes(1.01)).toBe(2)
  // The last pass ran at 1.01 hours, so the next is due at 25.01: 25 is just too early and 25.02
  // is late enough.
  expect(await passes(25)).toBe(2)
  expect(await passes(25.02)).toBe(3)

  // The fourth pass rejects, yet the tick itself resolves. Briefs come after a pass that
  // succeeded, so their count stops at 3.
  vi.mocked(runRiskRadarPass).mockRejectedValueOnce(new Error('The disk is full'))
  expect(await passes(60)).toBe(4)
  expect(generateBriefsForWorkspaceTeams).toHaveBeenCalledTimes(3)
})

/**
 * Records a successful sync that makes no request; write stands for what the sync would have
 * stored.
 */
const sync = (providerId: 'jira' | 'gitlab', write = () => {}) =>
  recordSync({
    run: {
      workspaceId: 'default',
      connectionId: undefined,
      providerId,
      scopeType: 'provider',
      scopeKey: providerId,
      trigger: 'manual',
    },
    connectionId: undefined,
    sync: async () => write(),
    outcomeOf: () => ({ status: 'success', summary: {} }),
    unknownFailure: '',
  })

test('looks again after a sync, and misses no code before GitLab was read', async () => {
  // Drops the calls of the test before, which would otherwise be read along with the ones below.
  vi.mocked(runRiskRadarPass).mockClear()
  const start = Date.now() + 200 * 3_600_000
  await runAutoSyncTick(start)
  await sync('jira')
  await runAutoSyncTick(start + 30_000)
  // Nothing was synced since the tick before, so this one adds no pass; the three expected values
  // belong to the ticks at 0, 30 and 90 seconds.
  await runAutoSyncTick(start + 60_000)
  setConnectionLastSyncedAt('g', new Date().toISOString())
  await sync('jira')
  await runAutoSyncTick(start + 90_000)
  const knowsCode = vi.mocked(runRiskRadarPass).mock.calls.map(([, , options]) => options?.knowsCode)
  expect(knowsCode).toEqual([false, false, true])
})

test('looks again after a sync of GitLab only when that changed something', async () => {
  const commit = sampleCommit(1)
  const request = sampleMergeRequest(1)
  const link = { ticketId: 't', jiraKey: 'PAY-1', confidence: 0.9 }
  // The order counts: the lines, files and ticket belong to the commit that the first write
  // stores, and the removal has to come last.
  const writes: [what: string, write: () => void][] = [
    ['a commit', () => upsertGitCommits('g', [commit])],
    ['its lines', () => upsertGitCommits('g', [{ ...commit, linesTotal: 3 }])],
    ['its files', () => upsertCommitChangedPaths(commit.id, [{ path: 'pay.ts', changeType: 'added' }])],
    [
      'its ticket',
      () => upsertCommitTicketLinks([{ ...link, id: 'l', commitId: commit.id, linkSource: 'message_parse' }]),
    ],
    ['a merge request', () => upsertGitLabMergeRequests('g', [request])],
    [
      "a merge request's ticket",
      () => upsertMrTicketLinks([{ ...link, id: 'm', mergeRequestId: request.id, linkSource: 'branch' }]),
    ],
    ['a removal', () => deleteGitCommitsByIds([commit.id])],
  ]
  let now = Date.now() + 400 * 3_600_000
  // Records one GitLab sync, moves the clock on by 30 seconds and returns how many passes that
  // single tick made. The calls are cleared after the sync, so that just the tick is counted.
  const looksAgain = async (write?: () => void) => {
    await sync('gitlab', write)
    vi.mocked(runRiskRadarPass).mockClear()
    now += 30_000
    await runAutoSyncTick(now)
    return vi.mocked(runRiskRadarPass).mock.calls.length
  }
  // Uses up the pass that is due anyway after the jump in time, so that the first write is not
  // credited with it.
  await looksAgain()
  const passes: [what: string, first: number, again: number][] = []
  // Each write is done twice: the first changes the store and brings 1 pass, the second stores the
  // same again, or removes what has already gone, and brings 0.
  for (const [what, write] of writes) passes.push([what, await looksAgain(write), await looksAgain(write)])
  expect(passes).toEqual(writes.map(([what]) => [what, 1, 0]))
})
