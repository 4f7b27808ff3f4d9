import { useCallback, useSyncExternalStore } from 'react'

const drafts = new Map<string, unknown>()
const listeners = new Set<() => void>()

/**
 * What somebody writes about a record, kept for that record whatever is shown: it stands there again when the
 * record does, and a change may still reach it when another one is shown. It ends as undefined, or with the window.
 * `afterReload` says what of it a reload keeps, undefined for nothing: an operation that runs is not among it.
 */
export function useDraft<Draft>(
  key: string,
  afterReload: (draft: Draft) => Draft | undefined,
): [Draft | undefined, (change: (draft: Draft | undefined) => Draft | undefined) => void] {
  const draft = useSyncExternalStore(subscribe, () => readDraft<Draft>(key))
  const change = useCallback(
    (next: (draft: Draft | undefined) => Draft | undefined) => {
      const changed = next(readDraft<Draft>(key))
      drafts.set(key, changed)
      store(key, changed && afterReload(changed))
      for (const listener of listeners) listener()
    },
    [key, afterReload],
  )
  return [draft, change]
}

/** For tests. As after a reload, what the window's storage holds may stay. */
export function forgetDrafts({ onReload = false } = {}): void {
  drafts.clear()
  if (!onReload) sessionStorage.clear()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function readDraft<Draft>(key: string): Draft | undefined {
  if (!drafts.has(key)) drafts.set(key, JSON.parse(sessionStorage.getItem(key) ?? 'null') ?? undefined)
  return drafts.get(key) as Draft | undefined
}

/** Without room in the storage the draft still lasts as long as the page. */
function store(key: string, draft: unknown): void {
  sessionStorage.removeItem(key)
  try {
    if (draft !== undefined) sessionStorage.setItem(key, JSON.stringify(draft))
  } catch {}
}
