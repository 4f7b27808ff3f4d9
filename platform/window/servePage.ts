import type { BrowserSession } from '../browser/DebuggingPipe'
import type { PageReply } from './pageFiles'

/** The paths of the page's address that the window itself answers, a development server's page included. */
const SHELL_PATH = '/.shell/'

interface PageSource {
  address: string
  /** Undefined leaves the answer to the server at the address. */
  readFile?: (path: string) => Promise<PageReply>
  readShellFile(path: string): Promise<PageReply>
  /** Takes the address of every other page that would have loaded in the window. */
  refuse(address: string): void
}

export function shellPath(name: string): string {
  return SHELL_PATH + encodeURIComponent(name)
}

/** Answers the page's requests for files, and keeps the window on the page. */
export function servePage(session: BrowserSession, source: PageSource): void {
  const { origin } = new URL(source.address)
  session.on('Fetch.requestPaused', async ({ requestId, request, resourceType }) => {
    const { pathname } = new URL(request.url)
    const isPage = resourceType === 'Document'
    if (isPage && request.url !== source.address) {
      session.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
      return source.refuse(request.url)
    }
    const reply = pathname.startsWith(SHELL_PATH)
      ? source.readShellFile(pathname)
      : source.readFile?.(pathname)
    if (!reply) return session.post('Fetch.continueRequest', { requestId })
    const { status, headers, body } = await reply
    session.post('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    })
  })
  session.post('Fetch.enable', {
    patterns: [
      { urlPattern: '*', resourceType: 'Document' },
      { urlPattern: `${origin}${source.readFile ? '/' : SHELL_PATH}*` },
    ],
  })
}
