/*
 * Checks that reports are kept by sprint id, that a refusing storage does no harm, and that
 * reports move or vanish together with their connection.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { bootstrapOf, openShell } from '../shell/testing/openShell'
import { loadSprintAiReport, moveSprintAiReports, saveSprintAiReport } from './sprintAiReport'

// Otherwise the spies on Storage.prototype would make the storage refuse in later tests too.
afterEach(() => vi.restoreAllMocks())

test('keeps a report for each sprint, and goes without when the storage is full or locked', () => {
  saveSprintAiReport('s1', '## Summary')
  expect(loadSprintAiReport('s1')).toBe('## Summary')
  expect(loadSprintAiReport('s2')).toBeUndefined()

  const refuse = () => {
    throw new DOMException('Full', 'QuotaExceededError')
  }
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse)
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(refuse)
  saveSprintAiReport('s1', 'New')
  // The earlier report is still stored, but a read that throws counts as no report.
  expect(loadSprintAiReport('s1')).toBeUndefined()
})

test('reports follow their sprints to a connection that was made anew', () => {
  saveSprintAiReport('old:sprint:7', 'Kept')
  // "older" begins with "old", so this report would move as well if the prefix were compared
  // without its colon.
  saveSprintAiReport('older:sprint:7', 'Of another site')
  moveSprintAiReports('old', 'new')
  expect(['new:sprint:7', 'old:sprint:7', 'older:sprint:7'].map(loadSprintAiReport)).toEqual([
    'Kept',
    undefined,
    'Of another site',
  ])
})

test('the reports of a deleted workspace go with it', async () => {
  // The part before the first colon names the connection, which ties a report to its workspace.
  saveSprintAiReport('client-jira:sprint:7', 'Late')
  saveSprintAiReport('home-jira:sprint:7', 'Kept')
  const { actions } = openShell({
    listConnections: async () => bootstrapOf('client').connections,
    deleteWorkspace: async () => bootstrapOf('home'),
  })
  await actions.handleDeleteWorkspace('client')
  expect(['client-jira:sprint:7', 'home-jira:sprint:7'].map(loadSprintAiReport)).toEqual([undefined, 'Kept'])
})
