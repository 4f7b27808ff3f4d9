import type { Call } from '../site'

/** A page by "startAt" and "maxResults". A caller who asks for more than `most` gets no more. */
export function offsetPage<T>(
  { query }: Call,
  all: readonly T[],
  { usual = 50, most = 50 } = {},
): { startAt: number; maxResults: number; total: number; values: T[] } {
  const startAt = Math.max(0, Number(query.get('startAt')) || 0)
  const maxResults = Math.min(Number(query.get('maxResults') ?? usual) || usual, most)
  return { startAt, maxResults, total: all.length, values: all.slice(startAt, startAt + maxResults) }
}

/** A page that also has "isLast", as those of projects, boards, sprints and histories do. */
export function offsetPageWithEnd<T>(
  call: Call,
  all: readonly T[],
  limits?: { usual?: number; most?: number },
) {
  const page = offsetPage(call, all, limits)
  return { ...page, isLast: page.startAt + page.values.length >= page.total }
}
