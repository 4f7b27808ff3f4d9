/*
 * Checks the analytics findings both through whole queries against a store and through direct
 * calls of the pure functions. The store tests write sprints, tickets and risk flags, run
 * `queryAnalytics` and follow one fact through several sections of the result, such as a late
 * sprint that shows up in forecasts, anomalies and leaderboard. The direct tests pin down
 * thresholds, ordering and name matching with values made by hand.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { AnalyticsForecast } from '../../../shared/insights/analytics'
import { storeRiskPass } from '../../store/insights/riskFlags'
import {
  daysAgo,
  deleteTicket,
  openInsightsStore,
  project,
  queryAnalytics,
  storeSprint,
  storeTicket,
} from '../testing'
import { buildAnalyticsAnomalies } from './anomalies'
import { isAutomationIdentity } from './contributorLoad'
import { forecastStatus } from './deliveryForecasts'

// Opens the store anew for each test, so the ticket numbers and flags of one test don't have to
// avoid those of another.
beforeEach(() => openInsightsStore())

describe('forecasts', () => {
  // The cases sit on different branches of the grading. "Over with too little" has 0.8 done
  // against 0.9 needed, so it misses "on_track" and is caught by the projection of 0.8, which is
  // above 0.75.
  test.each<[string, Parameters<typeof forecastStatus>[0], AnalyticsForecast['status']]>([
    ['half done at half time', { total: 10, completed: 5, projected: 5, elapsed: 0.5 }, 'on_track'],
    ['behind, and nothing moves', { total: 10, completed: 3, projected: 3, elapsed: 0.5 }, 'at_risk'],
    ['behind, with speed for four fifths', { total: 10, completed: 3, projected: 8, elapsed: 0.5 }, 'watch'],
    ['not begun', { total: 10, completed: 0, projected: 0, elapsed: 0 }, 'on_track'],
    ['over with too little', { total: 10, completed: 8, projected: 8, elapsed: 1 }, 'watch'],
    ['empty', { total: 0, completed: 0, projected: 0, elapsed: 0.5 }, 'unknown'],
  ])('a sprint that is %s', (_, progress, status) => {
    expect(forecastStatus(progress)).toBe(status)
  })

  test('say what the sprint will reach, and what that rests on', async () => {
    // Asked before any sprint is stored: the space is still listed, with zeros and the note that
    // explains them.
    expect((await queryAnalytics()).forecasts).toEqual([
      {
        projectId: project,
        key: 'PAY',
        name: 'Payments',
        basis: 'ticket_count',
        status: 'unknown',
        completed: 0,
        remaining: 0,
        total: 0,
        recentThroughput: 0,
        coverageNotes: ['No active sprint with start and end dates is synced for this space.'],
      },
    ])
    const sprint = storeSprint(1)
    // Four tickets belong to the sprint and number 4 alone has a move to "done", which makes 1 of
    // 4 completed.
    for (const number of [1, 2, 3, 4]) storeTicket(number, number > 3 ? [[1, 'done']] : [], { sprint })
    // A fifth ticket joins the sprint and is deleted again. The total of 4 below shows that
    // deleted tickets don't count.
    storeTicket(5, [], { sprint })
    deleteTicket(5)
    const result = await queryAnalytics()
    // At half time 0.25 is done, below 0.65 * 0.5 = 0.325, and the projection reaches 1.7 / 4,
    // about 0.43 and below 0.75. Both ways to "watch" fail, hence "at_risk".
    expect(result.forecasts[0]).toMatchObject({
      elapsedPercent: 50,
      completed: 1,
      remaining: 3,
      total: 4,
      projectedCompletion: 1.7,
      status: 'at_risk',
      coverageNotes: ['Projection uses ticket count and recent completion rate.'],
    })
    expect(result.anomalies).toMatchObject([
      {
        kind: 'forecast_risk',
        severity: 'high',
        title: 'PAY delivery at risk',
        detail: 'Projected 1.7 of 4 tickets by sprint end.',
      },
    ])
    expect(result.spaceLeaderboard).toMatchObject([
      { forecastStatus: 'at_risk', topConcern: 'Delivery forecast is at risk' },
    ])
  })
})

test("the radar's flags are gaps of their space, those of files everywhere", async () => {
  storeTicket(1)
  // This ticket lies in a project that is not among those queried, so its flag must be missing
  // from the gaps expected below.
  storeTicket(2, [], { projectId: 'c:project:2' })
  const risk = (targetId: string) => ({ targetId, title: targetId, evidence: {} })
  storeRiskPass('default', daysAgo(0), [
    { kind: 'done_no_code', ...risk('c:ticket:1') },
    { kind: 'stuck_ticket', ...risk('c:ticket:2') },
    { kind: 'churn_anomaly', ...risk('a.ts') },
  ])
  const { realityGaps, spaceLeaderboard, anomalies } = await queryAnalytics()
  expect(realityGaps.map(({ title, severity, projectKey }) => [title, severity, projectKey])).toEqual([
    ['a.ts', 'medium', 'Global code'],
    ['c:ticket:1', 'medium', 'PAY'],
  ])
  // The file's flag has no `projectId`, so the space counts one risk and not two.
  expect(spaceLeaderboard).toMatchObject([{ riskCount: 1, topConcern: 'c:ticket:1' }])
  expect(anomalies.map(({ detail }) => detail)).toEqual([
    'Global code has an active churn anomaly signal.',
    'PAY has an active done no code signal.',
  ])
})

test('twelve anomalies at most, the grave and new ones first', () => {
  const gap = { kind: 'churn_anomaly' as const, title: '', evidence: {}, source: 'risk_flag' as const }
  // Indexes 0, 6 and 12 are of high severity, the other ten medium. A higher index is newer, so
  // the input runs from oldest to newest and the expected order can't come from leaving it as it
  // is.
  const gaps = Array.from({ length: 13 }, (_, index) => ({
    ...gap,
    id: String(index),
    severity: index % 6 ? ('medium' as const) : ('high' as const),
    computedAt: daysAgo(13 - index),
  }))
  const load = {
    userKey: 'u',
    displayName: 'Ada',
    isBot: false,
    identityResolved: true,
    activeTickets: 9,
    completedTickets: 0,
    commits: 0,
    linesChanged: 0,
    touchedRepos: 1,
    touchedSpaces: 2,
    riskCount: 0,
  }
  const findings = { forecasts: [], flowHeatmaps: [], contributorLoad: [] }
  // Thirteen gaps alone exceed the limit of twelve. The three loads differ in score, stuck tickets
  // and `isBot`; the scores are given here and not computed.
  const list = buildAnalyticsAnomalies(daysAgo(0), {
    ...findings,
    realityGaps: gaps,
    contributorLoad: [
      { ...load, focusScore: 16.5, stuckTickets: 3 },
      { ...load, focusScore: 25, stuckTickets: 0 },
      { ...load, focusScore: 30, stuckTickets: 9, isBot: true },
    ],
  })
  expect(list).toHaveLength(12)
  // The load comes ahead of the high gaps, those run from new to old, and then the newest medium
  // gap follows.
  expect(list.slice(0, 5).map(({ id }) => id)).toEqual(['load:u', 'gap:12', 'gap:6', 'gap:0', 'gap:11'])
  // The three loads share the key "u", so the id can't tell them apart. The score in the text
  // proves that the first one was reported, not the higher ones without stuck tickets or of a bot.
  expect(list[0]!.detail).toBe('16.5 load score with 3 stuck tickets across 2 spaces and 1 repos.')
})

test.each([
  ['Deploy CI', true],
  ['Nightly (bot)', true],
  ['Francisco Botelho', false],
])('"%s" works by itself: %s', (name, isBot) => {
  expect(isAutomationIdentity(name)).toBe(isBot)
})
