/*
 * Runs the log against a temporary folder and a stopped clock, so that whole lines can be
 * compared, times included. The tests share that folder and depend on their order: the second
 * writes into the `logs` folder that the first one's logging has created.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { logMain, summarizeError } from './log'

/**
 * Made while the module loads, because the hook below needs the path.
 */
const folder = mkdtempSync(join(tmpdir(), 'quartzmill-log-'))
beforeAll(() => {
  // The 5 milliseconds show that the time is written with three digits, as `.005`.
  vi.useFakeTimers({ now: new Date('2025-03-01T09:30:00.005Z') })
  vi.stubEnv('QUARTZMILL_DATA_FOLDER', folder)
})
afterAll(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

// The spies keep the lines off the test's own output and record them.
test('writes each line to the console and to the file', () => {
  const shown = vi.spyOn(console, 'log').mockReturnValue()
  const warned = vi.spyOn(console, 'warn').mockReturnValue()
  logMain('info', 'radar', 'Finished', { skipped: 1 })
  logMain('warn', 'radar', 'Stopped', 'for now')
  logMain('info', 'radar', 'Begun')
  const lines = [
    '2025-03-01T09:30:00.005Z [info] radar: Finished {"skipped":1}',
    '2025-03-01T09:30:00.005Z [warn] radar: Stopped for now',
    '2025-03-01T09:30:00.005Z [info] radar: Begun',
  ]
  // Two spies took the calls, so the order between them is lost and both sides are sorted. The
  // comparison with the file checks the order.
  expect([...shown.mock.calls, ...warned.mock.calls].flat().sort()).toEqual([...lines].sort())
  expect(readFileSync(join(folder, 'logs', 'main.log'), 'utf8')).toBe(`${lines.join('\n')}\n`)
})

test('a file that has grown large makes room for a new one', () => {
  const file = join(folder, 'logs', 'main.log')
  // Just over five million bytes. The next line logged has to start a new file that holds only
  // itself, while the old text moves to `main.earlier.log`.
  writeFileSync(file, 'x'.repeat(5_000_001))
  vi.spyOn(console, 'log').mockReturnValue()
  logMain('info', 'radar', 'Begun')
  expect(readFileSync(file, 'utf8')).toMatch(/^2025.+Begun\n$/)
  expect(readFileSync(join(folder, 'logs', 'main.earlier.log'), 'utf8')).toMatch(/^x+$/)
})

test('loses only the file when that cannot be written', () => {
  // A plain file stands where the data folder should be, so no `logs` folder can be made in it.
  // `logMain` must not throw then, and the line must still reach the console.
  writeFileSync(join(folder, 'taken'), '')
  vi.stubEnv('QUARTZMILL_DATA_FOLDER', join(folder, 'taken'))
  const shown = vi.spyOn(console, 'error').mockReturnValue()
  logMain('error', 'radar', 'Failed', { error: summarizeError(new Error('full')) })
  expect(shown).toHaveBeenCalledWith(expect.stringMatching(/\[error] radar: Failed {"error":"full"}$/))
  // Something thrown that is no `Error` has no message to take, and a text is given back as it is.
  expect(summarizeError('thrown text')).toBe('thrown text')
})
