/*
 * Tests a real browser window against handlers that run in the test's own process. A test sends
 * the name of a step on the channel do; the page runs that step and returns the result on done,
 * whose handler resolves the promise that inPage gave out. The tests share one window, the list
 * heard and the single finish callback, so steps run one at a time and the tests depend on their
 * order: the last one closes the window.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openAddress } from '../system/openAddress'
import { handle } from './channels'
import { onLastWindowClosed, openWindow, openWindows } from './openWindow'
import type { AppWindow } from './showPage'

vi.mock('../system/openAddress', () => ({ openAddress: vi.fn(async () => {}) }))

const HTML = `<!doctype html><title>QuartzMill</title><script src="page.js" defer></script>
<a href="https://example.com/blank" target="_blank">1</a> <a href="https://example.com/plain">2</a>
<a href="mailto:someone@example.com">3</a> <a href="/elsewhere">4</a> <a href="slack:channel">5</a>`

/** The page does the step that an event names, and sends back what comes of it. */
const BRIDGE = `
  window.ask = shell.invoke
  shell.on('do', async step => shell.invoke('done', await steps[step]().catch(error => 'failed: ' + error.message)))
  shell.on('count', number => counted.push(number))
  const counted = window.counted = []
`
/**
 * babble swaps JSON.stringify because the shell calls it for each message it posts, so window.open
 * sends the chosen text as it is.
 */
const PAGE = `
  const steps = {
    speak: () => ask('hear', { icon: undefined, patch: { name: undefined, list: [1, undefined] }, text: '\\ud800 \\u2028 ü' }),
    speakOddly: () => ask('hear', { constructor: { entries: undefined }, toJSON: () => ({ text: 'its own' }) }),
    async babble() {
      const { stringify } = JSON
      for (const text of ['', 'null', '{}', '{"kind":"open"}', '{"kind":"request","id":1,"channel":"hear","unset":[[]]}']) {
        JSON.stringify = () => text
        window.open('')
      }
      JSON.stringify = stringify
    },
    speakNothing: async () => [typeof await ask('hear', undefined)],
    fail: () => ask('fail'),
    askNobody: () => ask('nobody'),
    readMuch: async () => (await ask('much')).map(entry => entry.text.length),
    readMany: async () => (await ask('many')).filter((item, index) => item === index).length,
    count: async () => counted,
    async spy() {
      const frame = document.body.appendChild(document.createElement('iframe'))
      const names = [window, frame.contentWindow].flatMap(Object.getOwnPropertyNames)
      return [typeof shell, typeof frame.contentWindow.ask, ...names.filter(name => name.includes('shell'))]
    },
    async leave() {
      for (const link of document.querySelectorAll('a')) link.click()
      const opened = window.open('https://example.com/opened')
      location.href = 'https://example.com/moved'
      await new Promise(resolve => setTimeout(resolve, 300))
      return [opened, location.href]
    },
    readFiles: () => Promise.all(['/page.js', '/none.js', '/..%2fsecret.txt'].map(async path => (await fetch(path)).status)),
    reload: async () => void setTimeout(() => location.reload()),
    async reloadUnread() {
      window.fetch = async path => {
        sessionStorage.unread = path
        location.reload()
        return new Promise(() => {})
      }
      await ask('many')
    },
    readUnread: async () => (await fetch(sessionStorage.unread)).status,
  }
  ask('ready')
`

const folder = mkdtempSync(join(tmpdir(), 'quartzmill-window-'))
const heard: unknown[] = []
let window: AppWindow
let isReady: () => void
let finish: (result: unknown) => void

// Called through a function, as isReady has no value yet here and gets a new one for each page
// load that is awaited.
handle('ready', () => isReady())
handle('done', result => finish(result))
// The braces matter: push returns a number, which speakNothing would get in place of undefined.
handle('hear', input => {
  heard.push(input)
})
handle('fail', () => {
  throw new TypeError('Jira said no.')
})
// More than ITEMS_AT_ONCE, so answer hands the list over as items beside an empty reply.
handle('many', () => Array.from({ length: 1234 }, (_, index) => index))
handle('much', () => Array.from({ length: 3 }, (_, index) => ({ text: 'ä'.repeat(300_000 + index) })))

async function open(): Promise<AppWindow> {
  // Set before the window opens, since the page may ask ready before openWindow resolves.
  const ready = new Promise<void>(resolve => {
    isReady = resolve
  })
  const size = { width: 1200, height: 800, minWidth: 800, minHeight: 600 }
  const page = { title: 'QuartzMill', background: '#123', pageFolder: join(folder, 'page'), bridge: BRIDGE }
  const opened = await openWindow({ ...size, ...page })
  await ready
  return opened
}

/**
 * Each call replaces finish, so a second call before the first has its answer would leave the
 * first waiting forever.
 */
function inPage(step: string, target = window): Promise<unknown> {
  return new Promise(resolve => {
    finish = resolve
    target.send('do', step)
  })
}

beforeAll(async () => {
  vi.stubEnv('QUARTZMILL_DATA_FOLDER', folder)
  vi.stubEnv('DISPLAY', '')
  vi.stubEnv('WAYLAND_DISPLAY', '')
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, folder)
  mkdirSync(join(folder, 'page'))
  for (const name of ['Sessions', 'Sessions_Encrypted', 'Session Storage'])
    mkdirSync(join(folder, 'browser', 'Default', name, 'left by a kill'), { recursive: true })
  writeFileSync(join(folder, 'secret.txt'), 'secret')
  mkdirSync(join(folder, 'quartzmill-profile-killed'))
  // Dated 1970, this leftover must be gone when the last test finds just one passing profile.
  utimesSync(join(folder, 'quartzmill-profile-killed'), 0, 0)
  writeFileSync(join(folder, 'page', 'index.html'), HTML)
  writeFileSync(join(folder, 'page', 'page.js'), PAGE)
  window = await open()
})

afterAll(async () => {
  await Promise.all(openWindows().map(one => one.close()))
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

/**
 * Recursive names are relative paths, so this also finds what lies within folders such as
 * Sessions.
 */
const draftFiles = () => {
  const names = readdirSync(join(folder, 'browser', 'Default'), { recursive: true })
  return names.filter(name => String(name).startsWith('Session'))
}

test('drafts that a killed browser left are gone', () => {
  expect(draftFiles().join()).not.toContain('left by a kill')
})

test('inputs, replies and failures cross whole', async () => {
  await inPage('speak')
  // Strict equality tells a key that is undefined from one that is missing. JSON drops icon and
  // patch.name and writes the list's second item as null; the paths in unset let readInput put
  // undefined back in all three places.
  expect(heard.pop()).toStrictEqual({
    icon: undefined,
    patch: { name: undefined, list: [1, undefined] },
    text: '\ud800 \u2028 ü',
  })
  expect(await inPage('speakNothing')).toEqual(['undefined'])
  expect(heard.pop()).toBeUndefined()
  expect(await inPage('readMuch')).toEqual([300_000, 300_001, 300_002])
  // Counts only items at their own index, so 1234 means none is lost or out of order.
  expect(await inPage('readMany')).toBe(1234)
  expect(await inPage('fail')).toBe("failed: Error invoking remote method 'fail': Error: Jira said no.")
  expect(await inPage('askNobody')).toContain("'nobody'")
})

test('what is no message is dropped, and an odd one changes nothing but its own input', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await inPage('babble')
  // One warning for each text: no JSON, not an object, no kind, no address, and an empty path in
  // unset.
  expect(warn).toHaveBeenCalledTimes(5)
  await inPage('speakOddly')
  // Earlier tests popped what they sent, and babble's request to hear was dropped. The path
  // constructor, entries names nothing in the JSON that toJSON wrote, so readInput skips it.
  expect(heard).toEqual([{ text: 'its own' }])
  expect(Object.entries).toBeTypeOf('function')
})

test('events arrive in their order', async () => {
  const numbers = Array.from({ length: 200 }, (_, index) => index)
  for (const number of numbers) window.send('count', number)
  expect(await inPage('count')).toEqual(numbers)
})

test('only the bridge reaches the back end, and only in the page itself', async () => {
  // The two values are the types of shell in the page and of ask in the frame; a global whose name
  // contains shell would add a third.
  expect(await inPage('spy')).toEqual(['undefined', 'undefined'])
})

test('the page stays in its window, and web and mail addresses go to the system', async () => {
  expect(await inPage('leave')).toEqual([null, 'https://quartzmill.localhost/'])
  await expect
    .poll(() => vi.mocked(openAddress).mock.calls.flat().sort())
    .toEqual([
      'https://example.com/blank',
      'https://example.com/moved',
      'https://example.com/opened',
      'https://example.com/plain',
      'mailto:someone@example.com',
      'slack:channel',
    ])
})

test("only files of the page's folder are served", async () => {
  // Writing the slash as %2f keeps the dots in the path, since fetch would fold a plain ../ away
  // before sending.
  expect(await inPage('readFiles')).toEqual([200, 404, 404])
})

test('the page is joined again after it was loaded anew, and nothing is kept for the one before', async () => {
  for (const reload of ['reload', 'reloadUnread']) {
    const ready = new Promise<void>(resolve => {
      isReady = resolve
    })
    // Sent without inPage: the page that took the step goes away, and the new one's ready is what
    // counts.
    window.send('do', reload)
    await ready
    expect(await inPage('count')).toEqual([])
  }
  expect(await inPage('readUnread')).toBe(404)
})

test('a second copy has a passing profile, and closing the last window is told', async () => {
  const passingProfiles = () => readdirSync(folder).filter(name => name.startsWith('quartzmill-profile-'))
  const second = await open()
  expect(passingProfiles()).toHaveLength(1)
  expect(openWindows()).toEqual([window, second])
  expect(await inPage('speakNothing', second)).toEqual(['undefined'])
  await second.close()
  expect(passingProfiles()).toEqual([])

  const lastClosed = vi.fn()
  onLastWindowClosed(lastClosed)
  await window.close()
  expect(lastClosed).toHaveBeenCalledOnce()
  expect(window.isGone).toBe(true)
  // Sending to a window that is gone must not throw.
  window.send('count', 1)
  expect(draftFiles()).toEqual([])
})
