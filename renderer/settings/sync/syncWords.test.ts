/*
 * Checks that the shortest interval above zero decides: 0, 45 and 900 read as 'Aggressive
 * freshness', and three zeros as 'Manual only'.
 */
import { expect, test } from 'vitest'
import { syncCadences, syncCadenceValue } from './syncWords'

test.each<[number, number, number, string]>([
  [0, 0, 0, 'Manual only'],
  [900, 0, 0, 'Normal freshness'],
  [60, 3600, 0, 'Aggressive freshness'],
  [0, 45, 900, 'Aggressive freshness'],
])('intervals of %i, %i and %i s read as one cadence', (jira, gitlab, confluence, label) => {
  const value = syncCadenceValue(jira, gitlab, confluence)
  expect(syncCadences.find(cadence => cadence.value === value)?.label).toBe(label)
})
