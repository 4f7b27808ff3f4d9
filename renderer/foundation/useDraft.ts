import { createContext, useCallback, useContext, useSyncExternalStore } from 'react'
import { tellUnsaved, type Unsaved } from './unsaved'

/** The workspace in which people write. */
export const DraftWorkspaceContext = createContext<string | undefined>(undefined)

interface StoredDraft {
  kept: unknown
  unsaved?: Unsaved
}

const STORED = 'draft '
const drafts = new Map<string, unknown>()
const listeners = new Set<() => void>()
recall()

/**
 * What somebody writes about a record, kept for that record whatever is shown: it stands there again when the record
 * does, and a change may still reach it when another one is shown. It lasts until it is changed to undefined, or the
 * window closes. `afterReload` says which part of it outlasts a reload, and leaves out that an operation is running.
 * That part counts as unsaved if `describe` gives it a name.
 */
export function useDraft<Draft>(
  key: string,
  afterReload: (draft: Draft) => Draft | undefined,
  describe?: (draft: Draft) => Unsaved | undefined,
): [Draft | undefined, (change: (draft: Draft | undefined) => Draft | undefined) => void] {
  const workspaceId = useContext(DraftWorkspaceContext)
  const draft = useSyncExternalStore(subscribe, () => drafts.get(key) as Draft | undefined)
  const change = useCallback(
    (next: (draft: Draft | undefined) => Draft | undefined) => {
      const changed = next(drafts.get(key) as Draft | undefined)
      drafts.set(key, changed)
      const kept = changed && afterReload(changed)
      const described = kept && describe?.(changed)
      const unsaved = described && { ...described, place: { ...described.place, workspaceId } }
      store(key, kept && { kept, unsaved })
      tellUnsaved(key, unsaved)
      for (const listener of listeners) listener()
    },
    [key, afterReload, describe, workspaceId],
  )
  return [draft, change]
}

/** For what is written on a record that has gone, once somebody has taken the text elsewhere. */
export function dropDraft(key: string): void {
  drafts.delete(key)
  store(key, undefined)
  tellUnsaved(key)
  for (const listener of listeners) listener()
}

/** For tests. As after a reload, what the window's storage holds may stay. */
export function forgetDrafts({ onReload = false } = {}): void {
  for (const key of drafts.keys()) tellUnsaved(key)
  drafts.clear()
  if (!onReload) sessionStorage.clear()
  recall()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function recall(): void {
  for (const name of Object.keys(sessionStorage)) {
    if (!name.startsWith(STORED)) continue
    const { unsaved, kept } = JSON.parse(sessionStorage.getItem(name)!) as StoredDraft
    const key = name.slice(STORED.length)
    drafts.set(key, kept)
    tellUnsaved(key, unsaved && { ...unsaved, isSaving: undefined })
  }
}

/** Without room in the storage the draft still lasts as long as the page. */
function store(key: string, draft: StoredDraft | undefined): void {
  sessionStorage.removeItem(STORED + key)
  try {
    if (draft !== undefined) sessionStorage.setItem(STORED + key, JSON.stringify(draft))
  } catch {}
}
