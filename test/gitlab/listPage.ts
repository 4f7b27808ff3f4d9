/*
 * Cuts a list into the page that the query asks for and tells its place in headers.
 */
import type { Answer, Call } from './site'

export function askedPage({ query }: Call): { page: number; perPage: number; skip: number } {
  const page = Math.max(1, Number(query.get('page') ?? 1) || 1)
  // Zero and text that is no number fall back to the default, negatives rise to 1: 0 gives 20, -5
  // gives 1.
  const perPage = Math.min(Math.max(1, Number(query.get('per_page') ?? 20) || 20), 100)
  return { page, perPage, skip: (page - 1) * perPage }
}

/** 20 entries unless the caller asks for more, which may be 100 at most. */
export function listPage<T>(call: Call, all: readonly T[], write: (one: T) => unknown): Answer {
  const { page, perPage, skip } = askedPage(call)
  // An empty list still counts as one page; 45 entries at 20 each make 3.
  const pages = Math.max(1, Math.ceil(all.length / perPage))
  return {
    headers: {
      ...pageHeaders(page, perPage, page < pages),
      'x-total': String(all.length),
      'x-total-pages': String(pages),
    },
    body: all.slice(skip, skip + perPage).map(write),
  }
}

export function pageHeaders(page: number, perPage: number, hasMore: boolean): Record<string, string> {
  return {
    'x-page': String(page),
    'x-per-page': String(perPage),
    'x-next-page': hasMore ? String(page + 1) : '',
    'x-prev-page': page > 1 ? String(page - 1) : '',
  }
}
