import type { BrowserSession } from '../browser/DebuggingPipe'
import { type Browser, startBrowser } from '../browser/startBrowser'
import { type AppWindow, type PageOptions, showPage } from './showPage'

export interface WindowOptions extends PageOptions {
  title: string
  width: number
  height: number
  /** The colour of the window before the page's first paint. */
  background: string
  /** Whether the background is dark. */
  dark?: boolean
}

const windows = new Set<AppWindow>()
const lastClosedListeners: (() => void)[] = []

export function openWindows(): AppWindow[] {
  return [...windows]
}

export function onLastWindowClosed(listener: () => void): void {
  lastClosedListeners.push(listener)
}

/** Resolves when the page has begun to load. Fails, with a sentence for the user, where no browser will do. */
export async function openWindow(options: WindowOptions): Promise<AppWindow> {
  const browser = await startBrowser(startPage(options), options)
  const window = await showPage(browser, await attachToPage(browser), options)
  windows.add(window)
  void browser.ended.then(() => {
    windows.delete(window)
    if (windows.size === 0) for (const listener of lastClosedListeners) listener()
  })
  return window
}

function startPage({ title, background }: WindowOptions): string {
  const page = `<title>${title}</title><body style="background:${background}">`
  return `data:text/html,${encodeURIComponent(page)}`
}

/** The first page is the window's own. Any other was opened by the browser on its own account, and is closed. */
function attachToPage(browser: Browser): Promise<BrowserSession> {
  const root = browser.session()
  return new Promise((resolve, reject) => {
    let pageSession: string | undefined
    root.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (pageSession === undefined) {
        pageSession = sessionId
        resolve(browser.session(sessionId))
      } else if (targetInfo.url.startsWith('devtools://')) {
        browser.session(sessionId).post('Runtime.runIfWaitingForDebugger')
      } else {
        root.post('Target.closeTarget', { targetId: targetInfo.targetId })
      }
    })
    root.on('Target.detachedFromTarget', ({ sessionId }) => {
      if (sessionId === pageSession) void browser.close()
    })
    root
      .send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }],
      })
      .catch(reject)
  })
}
