/*
 * Scans a storage body once, keeping open tag names on a stack, and turns the first fault into a
 * 400 refusal.
 */
import { confluenceRefusal } from '../refusal'

/**
 * Whole CDATA sections, comments and tags come before the lone "<" or "&", which therefore matches
 * just where no complete piece fits.
 */
const PART =
  /<!\[CDATA\[[\s\S]*?\]\]>|<!--[\s\S]*?-->|<\/([\w:.-]+)\s*>|<([\w:.-]+)((?:\s+[\w:.-]+\s*=\s*(?:"[^"<]*"|'[^'<]*'))*)\s*(\/?)>|[<&]/g
const ENTITY = /&(?:[a-zA-Z]+\d*|#\d+|#x[\da-fA-F]+);/y
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what XML forbids
const FORBIDDEN = /[\x00-\x08\x0b\x0c\x0e-\x1f]/

function findFault(storage: string): string | undefined {
  if (FORBIDDEN.test(storage)) return 'Illegal character'
  const open: string[] = []
  for (const part of storage.matchAll(PART)) {
    const [text, closed, opened, , empty] = part
    if (text === '&') {
      // ENTITY is sticky and matches at lastIndex alone: in "a &lt; b" it must begin at 2.
      ENTITY.lastIndex = part.index
      if (!ENTITY.test(storage)) return 'Unescaped "&"'
    }
    if (text === '<') return 'Unescaped "<"'
    if (opened && !empty) open.push(opened)
    // With nothing open, pop() gives undefined, so a stray close tag fails here too.
    if (closed && open.pop() !== closed) return `Unexpected close tag </${closed}>`
  }
  return open.length ? `Missing close tag </${open.at(-1)}>` : undefined
}

/** The storage format is XHTML, and Confluence refuses a body that isn't well formed. */
export function checkStorage(storage: string): void {
  const fault = findFault(storage)
  if (fault) throw confluenceRefusal(400, 'INVALID_REQUEST_PARAMETER', `Error parsing xhtml: ${fault}`)
}
