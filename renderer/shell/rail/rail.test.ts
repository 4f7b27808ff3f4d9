/*
 * Checks the rules behind the foot of the rail without drawing anything: how connections become
 * slots, how slot statuses blend into one label, and how sync times are worded. The tables feed
 * small maps of provider to status through `buildSlots` and compare the results by position.
 */
import { expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { formatRelativeFromNow, formatSyncTime, nextScheduledSync } from '../../model/syncTimes'
import { statusOf } from '../../model/testing/connections'
import { blendStatus, buildSlots, slotName, slotStatus } from './slots'

/**
 * A provider left out of the map gets no connection at all, while one given as undefined gets a
 * disconnected one. Names are in capitals so that a display name can be told from a fallback
 * label.
 */
const connections = (statuses: Record<string, ConnectionSummary['status'] | undefined>) =>
  Object.entries(statuses).map(([providerId, status = 'disconnected']) => ({
    id: providerId,
    quartzmillWorkspaceId: 'home',
    providerId,
    displayName: providerId.toUpperCase(),
    status,
  }))
/**
 * Without `as const` these would widen to `string` inside the tables below.
 */
const off = 'disconnected' as const
const on = 'connected' as const

test.each([
  {
    name: 'a required service that is missing',
    given: { jira: on, confluence: on, gitlab: off, openrouter: on, elevenlabs: off },
    statuses: ['connected', 'connected', 'missing', 'connected', 'off'],
    blended: { tone: 'warn', label: 'Setup needed' },
  },
  {
    name: 'an optional one that is off',
    given: { jira: on, confluence: on, gitlab: on, openrouter: on, elevenlabs: off },
    statuses: ['connected', 'connected', 'connected', 'connected', 'off'],
    blended: { tone: 'ok', label: '4 connected' },
  },
  {
    name: 'an error before all else',
    given: { jira: 'connecting' as const, gitlab: 'error' as const },
    statuses: ['connecting', 'off', 'error', 'missing', 'off'],
    blended: { tone: 'bad', label: 'Connection issue' },
  },
])('the foot of the rail tells of $name', ({ given, statuses, blended }) => {
  // Statuses come in slot order: jira, confluence, gitlab, LLM, elevenlabs. In the last case
  // confluence is absent but optional, hence "off", while the absent LLM is "missing".
  const found = buildSlots(connections(given)).map(slotStatus)
  expect([found, blendStatus(found)]).toEqual([statuses, blended])
})

test.each([
  { given: { openrouter: off, anthropic: on }, name: 'ANTHROPIC', opens: 'anthropic' },
  { given: { anthropic: off, openrouter: off }, name: 'OPENROUTER', opens: 'openrouter' },
  { given: {}, name: 'LLM backend', opens: 'openrouter' },
])('the gateway shown is $name', ({ given, name, opens }) => {
  // Index 3 is the LLM slot. The second case lists anthropic first and still expects openrouter,
  // as the order of preference decides, not that of the input.
  const slot = buildSlots(connections(given))[3]!
  expect([slotName(slot), slot.settingsProvider]).toEqual([name, opens])
})

test('when the next sync is due', () => {
  const now = Date.parse('2026-03-10T12:00:00Z')
  const due = (nextCheckAt?: string) => nextScheduledSync(statusOf('unknown', { nextCheckAt }), now)
  expect(due('2026-03-10T12:30:00Z')).toBe(now + 1_800_000)
  // An overdue check is due now; an unreadable or absent time means none is scheduled.
  expect([due('2026-03-10T11:59:00Z'), due('soon'), due()]).toEqual([now, undefined, undefined])
  // Values at the rounding edges: 89 seconds still counts as under a minute, 90 seconds becomes 2
  // min, and 59.5 minutes becomes 1h.
  const minutes = [0.5, 89 / 60, 1.5, 59.5, 90, 23.5 * 60, 36 * 60]
  expect(minutes.map(ahead => formatRelativeFromNow(now + ahead * 60_000, now))).toEqual([
    'in under a minute',
    'in under a minute',
    'in 2 min',
    'in 1h',
    'in 2h',
    'in 1d',
    'in 2d',
  ])
  expect([formatSyncTime(undefined), formatSyncTime('lately')]).toEqual(['never', 'never'])
})
