import { decodeHTMLStrict } from 'entities'

export interface StorageElement {
  /** The name in lower case with its namespace, such as "ac:structured-macro". */
  tag: string
  /** All attributes as they are written. Few are ever asked for, so `attributeOf` reads them when they are. */
  attributes: string
  children: readonly StorageNode[]
}

/** An element or a text, which is held as it reads, without entities. */
export type StorageNode = StorageElement | string

const VOID_TAGS = new Set([
  'br',
  'hr',
  'img',
  'ri:page',
  'ri:attachment',
  'ri:user',
  'ri:space',
  'ac:emoticon',
])

/**
 * How deep elements are nested at the most, which is deeper than in any page. What stands deeper joins the element at
 * this depth, so that a page of unclosed tags can't exhaust the call stack of whoever walks the tree.
 */
const MAX_DEPTH = 60

const NO_CHILDREN: readonly StorageNode[] = []
const CDATA = '<![CDATA['
const COMMENT = '<!--'

interface Tag {
  name: string
  isVoid: boolean
  /** How many elements of this name are open. */
  open: number
}

/** Reads Confluence's storage format, whatever its errors, and returns the nodes at its top. */
export function parseStorage(source: string): readonly StorageNode[] {
  /** The nodes whose parent is still open. An element that closes takes those that came after it. */
  const pending: StorageNode[] = []
  const open: { element: StorageElement; tag: Tag; firstChild: number }[] = []
  const tags = new Map<string, Tag>()

  function tagOf(written: string): Tag {
    const known = tags.get(written)
    if (known) return known
    const name = written.toLowerCase()
    const tag = name === written ? { name, isVoid: VOID_TAGS.has(name), open: 0 } : tagOf(name)
    tags.set(written, tag)
    return tag
  }

  function openElement(raw: string): void {
    const isClosed = raw.endsWith('/')
    const written = isClosed ? raw.slice(0, -1) : raw
    const nameEnd = written.search(/\s/)
    const tag = tagOf(nameEnd < 0 ? written : written.slice(0, nameEnd))
    const attributes = nameEnd < 0 ? '' : written.slice(nameEnd)
    const element = { tag: tag.name, attributes, children: NO_CHILDREN }
    if (open.length < MAX_DEPTH) pending.push(element)
    if (isClosed || tag.isVoid) return
    open.push({ element, tag, firstChild: pending.length })
    tag.open += 1
  }

  function closeInnermost(): Tag {
    const { element, tag, firstChild } = open.pop()!
    tag.open -= 1
    if (open.length < MAX_DEPTH && firstChild < pending.length) element.children = pending.splice(firstChild)
    return tag
  }

  /** Closes an element with all that is still open inside it. */
  function closeUpTo(tag: Tag): void {
    let closed = closeInnermost()
    while (closed !== tag) closed = closeInnermost()
  }

  let at = 0
  while (at < source.length) {
    const start = source.indexOf('<', at)
    if (start < 0) break
    if (start > at) pending.push(decodeEntities(source.slice(at, start)))
    at = start
    if (source.startsWith(CDATA, start)) {
      const end = endOf(source, ']]>', start + CDATA.length)
      pending.push(source.slice(start + CDATA.length, end))
      at = end + 3
    } else if (source.startsWith(COMMENT, start)) {
      at = endOf(source, '-->', start + COMMENT.length) + 3
    } else {
      const end = source.indexOf('>', start)
      if (end < 0) break
      if (source[start + 1] === '/') {
        const tag = tagOf(source.slice(start + 2, end).trim())
        if (tag.open > 0) closeUpTo(tag)
      } else {
        openElement(source.slice(start + 1, end))
      }
      at = end + 1
    }
  }
  pending.push(decodeEntities(source.slice(at)))
  while (open.length > 0) closeInnermost()
  return pending
}

function endOf(source: string, mark: string, from: number): number {
  const end = source.indexOf(mark, from)
  return end < 0 ? source.length : end
}

/** The look-behind keeps a long name from being tried again at each of its letters. */
const ATTRIBUTE = /(?<![\w:-])([\w:-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g

/** A later attribute of the same name counts in place of an earlier one. */
export function attributeOf({ attributes }: StorageElement, wanted: string): string | undefined {
  let value: string | undefined
  for (const [, name, double, single] of attributes.matchAll(ATTRIBUTE)) {
    if (name!.toLowerCase() === wanted) value = double ?? single
  }
  return value === undefined ? undefined : decodeEntities(value)
}

/**
 * Puts characters in place of the entities that name them, each once, so that "&amp;lt;" reads "&lt;". An entity that
 * names no character stays as it is written.
 */
function decodeEntities(text: string): string {
  if (!text.includes('&')) return text
  return text.replace(/&(?:#\d+|#x[\da-f]+|\w+);/gi, written => {
    const character = decodeHTMLStrict(written)
    return character === '\uFFFD' ? written : character.replace('\u00A0', ' ')
  })
}
