import { randomUUID } from 'node:crypto'
import type { BrowserSession } from '../browser/DebuggingPipe'
import { type PageMessage, readPageMessage } from './pageMessage'
import { pageShell } from './pageShell'
import { pageSound } from './pageSound'

/** The shortcuts by which the browser would open windows of its own. */
const BROWSER_KEYS =
  process.platform === 'darwin'
    ? ({ modifier: 'metaKey', letters: 'dnosty' } as const)
    : ({ modifier: 'ctrlKey', letters: 'dhjnostu' } as const)

/**
 * On Linux the browser can't record what the machine plays. Its bar about a shared screen would also take the keyboard
 * from the page until the user clicks the window.
 */
const HEARS_ITSELF = process.platform === 'darwin' || process.platform === 'win32'

interface PageLink {
  /** Resolves when a page that loads will be joined. */
  ready: Promise<unknown>
  /** Takes the JSON of a `ShellMessage`; what is sent while there is no page is lost. */
  tell(message: string): void
}

/** Joins every page that loads at the address to the back end, before the page's own code runs. */
export function linkPage(
  session: BrowserSession,
  address: string,
  bridge: string,
  hear: (message: PageMessage) => void,
): PageLink {
  const name = `shell_${randomUUID().replaceAll('-', '')}`
  const settings = JSON.stringify({ binding: `${name}_send`, address, browserKeys: BROWSER_KEYS })
  session.on('Runtime.bindingCalled', call => {
    if (call.name !== `${name}_send`) return
    const message = readPageMessage(call.payload)
    if (message) hear(message)
    else console.warn('The page sent something that is no message. It was dropped.')
  })
  const ready = Promise.all([
    session.send('Page.enable'),
    // Without it the binding would be forgotten when the page gets another process.
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: `${name}_send` }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      // No object lists a script's constants: only who knows the name can reach this one.
      source: `const ${name} = (${pageShell})(${settings}, shell => {\n${bridge}\n}, ${HEARS_ITSELF ? undefined : pageSound})`,
    }),
  ])
  return {
    ready,
    tell: message =>
      session.post('Runtime.evaluate', { expression: `${name}(${JSON.stringify(message)})`, silent: true }),
  }
}
