/*
 * Starts the built application on a data folder whose database is unreadable, and checks that it
 * names the file and exits with code 1.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

test('says why it cannot start on a damaged database, and ends', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quartzmill-damaged-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // 1200 bytes of plain text, which lack the header that a SQLite file begins with.
  writeFileSync(join(folder, 'quartzmill.sqlite'), 'no database '.repeat(100))
  // Without a display the message goes to the console only.
  const env = { ...process.env, QUARTZMILL_DATA_FOLDER: folder, DISPLAY: '', WAYLAND_DISPLAY: '' }
  // Blocks until the process has ended, so the status is its own exit code.
  const { status, stderr } = spawnSync(process.execPath, ['build/main.js'], { env, encoding: 'utf8' })
  expect(stderr).toContain(`The file ${join(folder, 'quartzmill.sqlite')} is damaged.`)
  expect(status).toBe(1)
})
