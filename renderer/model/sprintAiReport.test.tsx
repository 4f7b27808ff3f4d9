import { afterEach, expect, test, vi } from 'vitest'
import { loadSprintAiReport, saveSprintAiReport } from './sprintAiReport'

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
  expect(loadSprintAiReport('s1')).toBeUndefined()
})
