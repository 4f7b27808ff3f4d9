/*
 * Starts fake and installed browsers through `startBrowser` to check which ones are refused and
 * why, that a start can be repeated or run twice at once, and that the browser makes no calls of
 * its own. The fakes are scripts in a temporary folder, which `CHROME_PATH` points to. That
 * variable outlasts the test that set it, so tests that need an installed browser reset it first.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { requireBrowser, startBrowser } from './startBrowser'

const folder = mkdtempSync(join(tmpdir(), 'quartzmill-browser-'))

beforeAll(() => vi.stubEnv('QUARTZMILL_DATA_FOLDER', folder))
afterAll(() => rmSync(folder, { recursive: true, maxRetries: 5 }))

/**
 * Writes a script and makes it the browser to be found. It needs the executable bit, since
 * `findBrowser` passes over files that it may not execute.
 */
function install(name: string, script: string): void {
  const path = join(folder, name)
  writeFileSync(path, script)
  chmodSync(path, 0o755)
  vi.stubEnv('CHROME_PATH', path)
}

/** A program that answers like a browser of an earlier version, as far as it is asked. */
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
  {
    name: 'kept from us by company policy',
    // A script that starts the browser may leave behind what it started, with the pipes.
    script: `require('node:child_process').spawn('sleep', ['40'], { stdio: [0, 1, 2, 3, 4] })
    console.error('DevTools remote debugging is disallowed by the system admin.'); setInterval(() => {}, 1000)`,
    failure: /CHROME_PATH .*disallowed by the system admin/s,
  },
])('a browser that is $name is refused with the reason', async ({ name, script, failure }) => {
  install(name, `#!${process.execPath}\n${script}`)
  await expect(startBrowser('about:blank', { width: 800, height: 600 })).rejects.toThrow(failure)
})

test.runIf(process.platform !== 'win32')(
  'a browser that installs its update first is started again',
  async () => {
    const system = process.platform
    const mark = join(folder, 'updated')
    // The first start leaves the mark and exits before answering anything. The second finds the
    // mark and goes on as the fake browser.
    const update = `const { existsSync, writeFileSync } = require('node:fs')
    if (!existsSync('${mark}')) { writeFileSync('${mark}', ''); process.exit() }`
    // Version 156 instead of 146 gets the fake past the minimum of 147, so that only the early
    // exit is tested.
    install('updating', `#!${process.execPath}\n${update}\n${OLD_BROWSER.replace('146', '156')}`)
    Object.defineProperty(process, 'platform', { value: 'win32' })
    try {
      const browser = await startBrowser('about:blank', { width: 800, height: 600 })
      await browser.close()
    } finally {
      // Otherwise the tests after this one would look for profile locks as on Windows.
      Object.defineProperty(process, 'platform', { value: system })
    }
  },
)

test('two copies of the application that start at the same moment both get a browser', async () => {
  vi.stubEnv('CHROME_PATH', '')
  const start = () => startBrowser('data:text/html,', { width: 800, height: 600 })
  // Both starts share one data folder, and Chromium allows a profile one process, so one of them
  // has to make do with another profile.
  const browsers = await Promise.all([start(), start()])
  await Promise.all(browsers.map(browser => browser.close()))
})

test.runIf(process.platform !== 'win32')('the browser calls nobody on its own account', async ({ skip }) => {
  vi.stubEnv('CHROME_PATH', '')
  const version = execFileSync(requireBrowser(), ['--version'], { encoding: 'utf8' })
  if (Number(/ (\d+)\./.exec(version)?.[1]) < 156)
    skip('Earlier browsers ask for messages whatever they are told.')
  const called: unknown[] = []
  const proxy = createServer(({ url }, response) => {
    called.push(url)
    response.destroy()
  })
  // HTTPS requests reach a proxy as CONNECT, which the handler above doesn't see. Both kinds are
  // noted and dropped.
  proxy.on('connect', ({ url }, socket) => {
    called.push(url)
    socket.destroy()
  })
  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  const { port } = proxy.address() as AddressInfo
  // The inner path is looked up before `install` changes `CHROME_PATH`; afterwards the script
  // would start itself. `exec` keeps the process, and with it the debugging pipes.
  install('proxied', `#!/bin/sh\nexec "${requireBrowser()}" --proxy-server=127.0.0.1:${port} "$@"\n`)
  const browser = await startBrowser('data:text/html,', { width: 800, height: 600 })
  // Browsers begin to call their maker after five seconds.
  await wait(7000)
  await browser.close()
  proxy.close()
  // The page is a data URL that needs no network, so whatever was noted came from the browser
  // itself.
  expect(called).toEqual([])
})
