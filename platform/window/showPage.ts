import { basename } from 'node:path'
import { promisify } from 'node:util'
import { deflateRaw, type ZlibOptions } from 'node:zlib'
import type { BrowserSession } from '../browser/DebuggingPipe'
import type { Browser } from '../browser/startBrowser'
import { openAddress } from '../system/openAddress'
import { answer, ITEMS_AT_ONCE } from './channels'
import { linkPage } from './linkPage'
import { notFound, type PageReply, readFileReply, readPageFile } from './pageFiles'
import type { PageMessage } from './pageMessage'
import type { ShellMessage } from './pageShell'
import { renewSound } from './renewSound'
import { servePage, shellPath } from './servePage'
import { soundForPage } from './soundForPage'

/** Beyond this length a reply reaches the page sooner as a file than as a message. */
const LONG_REPLY = 100_000

const compress = promisify<string, ZlibOptions, Buffer>(deflateRaw)

export interface PageOptions {
  /** The folder of the page's built files; `QUARTZMILL_PAGE_ADDRESS` names a development server instead. */
  pageFolder: string
  /** The text of a script that runs in the page before its own code and alone sees the variable `shell`. */
  bridge: string
  minWidth: number
  minHeight: number
  /** A picture file. */
  icon?: string
}

export interface AppWindow {
  readonly isGone: boolean
  /** Events reach the page in the order they are sent; one for a page that has gone is dropped. */
  send(channel: string, payload: unknown): void
  /** Shows the picture in `file` as the window's icon. */
  setIcon(file: string): void
  /** Tries the microphone, at which a system that protects it asks the user. False when it can't be heard. */
  askForMicrophone(): Promise<boolean>
  /** Calls the listener once, when the page that is shown now was closed or loaded anew. Returns what takes it back. */
  onPageLeft(listener: () => void): () => void
  close(): Promise<void>
}

const TRY_MICROPHONE = `navigator.mediaDevices.getUserMedia({ audio: true }).then(
  stream => {
    for (const track of stream.getTracks()) track.stop()
    return true
  },
  () => false,
)`

/** Loads the application's page in the browser's window, and joins it to the channels. */
export async function showPage(
  browser: Browser,
  session: BrowserSession,
  options: PageOptions,
): Promise<AppWindow> {
  const { pageFolder, bridge, minWidth, minHeight } = options
  const developmentAddress = process.env.QUARTZMILL_PAGE_ADDRESS
  const { href: address, origin } = new URL(developmentAddress || 'https://quartzmill.localhost/')
  const longReplies = new Map<string, () => string>()
  const { ready, tell: tellPage } = linkPage(session, address, bridge, hear)
  const tell = (message: ShellMessage) => tellPage(JSON.stringify(message))
  const sound = soundForPage(tell, () => renewSound(browser, session).catch(() => {}))
  let icon = options.icon
  let isGone = false
  const leaveListeners = new Set<() => void>()
  const leavePage = () => {
    sound.end()
    longReplies.clear()
    for (const listener of leaveListeners) listener()
    leaveListeners.clear()
  }
  void browser.ended.then(() => {
    isGone = true
    leavePage()
  })

  const window: AppWindow = {
    get isGone() {
      return isGone
    },
    send: (channel, payload) => tell({ kind: 'event', channel, payload }),
    setIcon(file) {
      icon = file
      tell({ kind: 'icon', path: shellPath(basename(file)) })
    },
    async askForMicrophone() {
      const expression = { expression: TRY_MICROPHONE, awaitPromise: true, returnByValue: true }
      const { result } = await session.send('Runtime.evaluate', expression)
      return result.value === true
    },
    onPageLeft(listener) {
      leaveListeners.add(listener)
      return () => void leaveListeners.delete(listener)
    },
    close: browser.close,
  }

  function hear(message: PageMessage): void {
    if (message.kind === 'request') void reply(message)
    else if (message.kind === 'open') leaveTo(message.address)
    else if (message.kind === 'resized') keepLeastSize().catch(() => {})
    else if (message.kind === 'begun') leavePage()
    else if (message.kind === 'listen') sound.begin(message.id)
    else if (message.kind === 'hush') sound.end(message.id)
    else {
      // No step back may lead to the start page.
      session.post('Page.resetNavigationHistory')
      if (icon) window.setIcon(icon)
    }
  }

  async function reply(request: Extract<PageMessage, { kind: 'request' }>): Promise<void> {
    const { text, items = [] } = await answer(request, window)
    if (items.length === 0 && text.length < LONG_REPLY) return tellPage(text)
    const path = shellPath(`reply-${request.id}-`)
    longReplies.set(`${path}0`, () => text)
    let parts = 1
    for (let start = 0; start < items.length; start += ITEMS_AT_ONCE) {
      longReplies.set(path + parts, () => JSON.stringify(items.slice(start, start + ITEMS_AT_ONCE)))
      parts += 1
    }
    tell({ kind: 'fetch', path, parts })
  }

  async function readShellFile(path: string): Promise<PageReply> {
    const write = longReplies.get(path)
    longReplies.delete(path)
    // Packing the reply costs less than sending it through the pipe as it is.
    if (write) return { status: 200, headers: {}, body: await compress(write(), { level: 1 }) }
    return icon && path === shellPath(basename(icon)) ? readFileReply(icon) : notFound
  }

  /** The system decides what opens a web or mail address; anything else stays closed. */
  function leaveTo(wanted: string): void {
    if (!wanted.startsWith(`${origin}/`)) openAddress(wanted).catch(() => {})
  }

  async function keepLeastSize(): Promise<void> {
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget')
    const { width = minWidth, height = minHeight, windowState } = bounds
    if (windowState !== 'normal' || (width >= minWidth && height >= minHeight)) return
    session.post('Browser.setWindowBounds', {
      windowId,
      bounds: { width: Math.max(width, minWidth), height: Math.max(height, minHeight) },
    })
  }

  servePage(session, {
    address,
    readFile: developmentAddress ? undefined : path => readPageFile(pageFolder, path),
    readShellFile,
    refuse: leaveTo,
  })
  // The system's own protection of the microphone is enough; the browser needn't ask as well.
  session.post('Browser.setPermission', { origin, permission: { name: 'microphone' }, setting: 'granted' })
  await ready
  session.post('Page.navigate', { url: address })
  return window
}
