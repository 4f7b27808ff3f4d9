import type { PageMessage } from './pageMessage'
import type { pageSound } from './pageSound'

/** What the back end tells the page. */
export type ShellMessage =
  | { kind: 'reply'; id: number; reply?: unknown }
  | { kind: 'failure'; id: number; message: string }
  /** A long message waits at the path with 0, compressed, and the items of a list that it replies at 1 and so on. */
  | { kind: 'fetch'; path: string; parts: number }
  | { kind: 'event'; channel: string; payload?: unknown }
  | { kind: 'icon'; path: string }
  /** 16-bit samples in base64, one channel, 16,000 a second. */
  | { kind: 'sound'; id: number; samples?: string; isMissing?: boolean }

export interface Shell {
  invoke(channel: string, input: unknown): Promise<unknown>
  on(channel: string, listener: (payload: unknown) => void): () => void
}

export interface PageSettings {
  /** The global function that carries a text to the back end. */
  binding: string
  address: string
  /** The shortcuts by which the browser opens windows of its own. */
  browserKeys: { modifier: 'ctrlKey' | 'metaKey'; letters: string }
}

interface PageElement {
  href: string
  rel: string
  target: string
  isContentEditable: boolean
  closest(selector: string): PageElement | null
  hasAttribute(name: string): boolean
}

interface PageEvent {
  type: string
  target: PageElement
  defaultPrevented: boolean
  button: number
  key: string
  ctrlKey: boolean
  metaKey: boolean
  dataTransfer: { dropEffect: string }
  preventDefault(): void
}

/** What the function below uses of the page's globals; the back end's types know none of them. */
interface Page {
  [name: string]: unknown
  top: unknown
  location: { href: string }
  document: {
    head: { append(element: PageElement): void }
    createElement(name: string): PageElement
    querySelector(selector: string): PageElement | null
  }
  open(address?: unknown): null
  getSelection(): unknown
  reportError(error: unknown): void
  addEventListener(type: string, listener: (event: PageEvent) => void): void
}

/**
 * Runs in the page before its own code, as text: it can use nothing from outside its braces. Returns the function
 * that takes the back end's messages; frames within the page and other pages get none.
 */
export function pageShell(
  { binding, address, browserKeys }: PageSettings,
  startBridge: (shell: Shell) => void,
  startSound?: typeof pageSound,
): ((message: string) => void) | undefined {
  const page = globalThis as unknown as Page
  const carry = page[binding] as (text: string) => void
  delete page[binding]
  const withoutHash = (url: string) => url.split('#')[0]
  if (page.top !== page || withoutHash(page.location.href) !== address) return undefined

  const post = (message: PageMessage) => carry(JSON.stringify(message))
  const waiting = new Map<number, { resolve(reply: unknown): void; reject(error: unknown): void }>()
  const listeners = new Map<string, Set<{ listener(payload: unknown): void }>>()
  // Answers to what this page asked before it was loaded anew must find nobody.
  let lastId = Date.now() * 1000

  const findUnset = (value: unknown, path: string[] = []): string[][] => {
    if (value === undefined && path.length > 0) return [path]
    if (typeof value !== 'object' || value === null) return []
    return Object.entries(value).flatMap(([key, inner]) => findUnset(inner, [...path, key]))
  }

  const receive = (text: string) => take(JSON.parse(text))
  const receiveParts = async (path: string, parts: number) => {
    const read = async (part: number) => {
      if (part >= parts) return
      const { body } = await fetch(path + part)
      return new Response(body?.pipeThrough(new DecompressionStream('deflate-raw'))).json()
    }
    const message = (await read(0)) as ShellMessage & { reply: unknown[] }
    // One part is read ahead, not all at once: the page would be deaf to its user until the last is read.
    let ahead = read(1)
    for (let part = 1; part < parts; part += 1) {
      const items = ahead
      ahead = read(part + 1)
      message.reply.push(...((await items) as unknown[]))
    }
    take(message)
  }
  post({ kind: 'begun' })
  const hearSound = startSound?.(post)
  const take = (message: ShellMessage) => {
    if (message.kind === 'sound') {
      hearSound?.(message)
    } else if (message.kind === 'event') {
      for (const { listener } of [...(listeners.get(message.channel) ?? [])]) {
        try {
          listener(message.payload)
        } catch (error) {
          page.reportError(error)
        }
      }
    } else if (message.kind === 'icon') {
      const icon = page.document.querySelector('link[rel="icon"]') ?? page.document.createElement('link')
      icon.rel = 'icon'
      icon.href = message.path
      page.document.head.append(icon)
    } else if (message.kind === 'fetch') {
      void receiveParts(message.path, message.parts)
    } else {
      const request = waiting.get(message.id)
      waiting.delete(message.id)
      if (message.kind === 'reply') request?.resolve(message.reply)
      else request?.reject(new Error(message.message))
    }
  }

  // Nothing may open a window of the browser: addresses go to the system, which refuses all but a few kinds.
  page.open = wanted => {
    post({ kind: 'open', address: String(wanted) })
    return null
  }
  const followLink = (event: PageEvent) => {
    const link = event.target.closest('a[href], area[href]')
    if (!link || event.defaultPrevented || event.button === 2 || link.hasAttribute('download')) return
    const staysHere = withoutHash(link.href) === address && event.button === 0
    if (staysHere && !link.target && !event.ctrlKey && !event.metaKey) return
    event.preventDefault()
    if (!staysHere) post({ kind: 'open', address: link.href })
  }
  const isField = (element: PageElement) =>
    element.isContentEditable || element.closest('input, textarea') !== null
  page.addEventListener('click', followLink)
  page.addEventListener('auxclick', followLink)
  page.addEventListener('contextmenu', event => {
    const isSelected = String(page.getSelection()) !== '' && !event.target.closest('a[href]')
    if (!isField(event.target) && !isSelected) event.preventDefault()
  })
  page.addEventListener('keydown', event => {
    const isBrowserKey = event[browserKeys.modifier] && browserKeys.letters.includes(event.key.toLowerCase())
    if (isBrowserKey || event.key === 'F1') event.preventDefault()
  })
  // A file or link let go over the page would be opened in a window of the browser.
  page.addEventListener('dragover', event => {
    if (event.defaultPrevented || isField(event.target)) return
    event.preventDefault()
    event.dataTransfer.dropEffect = 'none'
  })

  let settled: ReturnType<typeof setTimeout>
  page.addEventListener('resize', () => {
    clearTimeout(settled)
    settled = setTimeout(post, 200, { kind: 'resized' })
  })
  page.addEventListener('DOMContentLoaded', () => post({ kind: 'loaded' }))

  startBridge({
    invoke: (channel, input) =>
      new Promise((resolve, reject) => {
        lastId += 1
        post({ kind: 'request', id: lastId, channel, input, unset: findUnset(input) })
        waiting.set(lastId, { resolve, reject })
      }),
    on(channel, listener) {
      const entry = { listener }
      const entries = listeners.get(channel) ?? new Set()
      listeners.set(channel, entries.add(entry))
      return () => void entries.delete(entry)
    },
  })
  return receive
}
