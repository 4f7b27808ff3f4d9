import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startBrowser } from './startBrowser'

const folder = mkdtempSync(join(tmpdir(), 'quartzmill-browser-'))

beforeAll(() => vi.stubEnv('QUARTZMILL_DATA_FOLDER', folder))
afterAll(() => rmSync(folder, { recursive: true }))

/** A browser of an earlier version, as far as it is asked. */
const OLD_BROWSER = `
  const { createReadStream, writeSync } = require('node:fs')
  const userAgent = 'Mozilla/5.0 (X11; Linux x86_64) Chrome/146.0.0.0 Safari/537.36'
  createReadStream('', { fd: 3 }).on('data', command => {
    const { id, method } = JSON.parse(command.toString().slice(0, -1))
    if (method === 'Browser.close') process.exit()
    writeSync(4, JSON.stringify({ id, result: { userAgent } }) + '\\0')
  })`

test.runIf(process.platform !== 'win32').each([
  { name: 'too old', script: OLD_BROWSER, failure: /version 147 .* found version 146/ },
  {
    name: 'broken',
    script: "console.error('libnss3.so is missing')",
    failure: /ended before .*libnss3\.so/s,
  },
])('a browser that is $name is refused with the reason', async ({ name, script, failure }) => {
  const path = join(folder, name)
  writeFileSync(path, `#!${process.execPath}\n${script}`)
  chmodSync(path, 0o755)
  vi.stubEnv('CHROME_PATH', path)
  await expect(startBrowser('about:blank', { width: 800, height: 600 })).rejects.toThrow(failure)
})
