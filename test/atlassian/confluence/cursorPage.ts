import type { Answer, Call } from '../site'

/** One page of a list, with the address of the next in the body and in the "link" header. */
export function cursorPage<T>(
  { site, query }: Call,
  path: string,
  all: readonly T[],
  write: (one: T) => object,
): Answer {
  const limit = Math.min(Math.max(1, Number(query.get('limit') ?? 25) || 25), 250)
  const start = Number(Buffer.from(query.get('cursor') ?? '', 'base64url').toString()) || 0
  const end = start + limit
  const links: Record<string, string> = { base: `${site.url}/wiki` }
  if (end < all.length) {
    const next = new URLSearchParams(query)
    next.set('cursor', Buffer.from(String(end)).toString('base64url'))
    links.next = `${path}?${next}`
  }
  return {
    headers: links.next ? { link: `<${links.next}>; rel="next"` } : {},
    body: { results: all.slice(start, end).map(write), _links: links },
  }
}
