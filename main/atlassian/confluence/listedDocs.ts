import type { DocSummary } from '../../../shared/confluence/confluence'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import {
  dropConfluenceDocBodies,
  listConfluenceDocBodyStates,
  upsertConfluenceDocs,
} from '../../store/confluence/confluenceDocs'
import type { ConfluenceSpace } from '../../store/confluence/confluenceSpaces'
import { nextTurn } from '../../store/nextTurn'
import {
  deleteSyncMetadataByScopePrefix,
  getSyncMetadata,
  latestSyncMetadata,
  saveSyncMetadata,
} from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { confluencePageLists, readConfluencePages } from './pages'

const CONFLUENCE_SYNC_OVERLAP_MS = 600_000

/** Each of them costs a request of its own, and a few hundred are enough to list a large site anew. */
const MOST_NEW_SPACES = 20

/** More of them at once would hold up the page's requests. */
const DOCS_STORED_AT_ONCE = 200

/** How far the pages of a set of spaces are listed. */
export interface ConfluencePageCursor {
  spaceKeys: string[]
  /** Absent until all of them were listed once. */
  lastSyncedAt?: string
  docsSynced: number
  /** What a refresh that broke off has left to read. All that changed since it began is newer. */
  left?: { startedAt: string; lists: string[] }
}

export function confluenceSyncScope(spaces: readonly ConfluenceSpace[]): string {
  const keys = spaces.map(({ key }) => key).sort()
  return `${syncScopes.pages}${keys.join(',') || 'all'}`
}

/** What changed shortly before a time counts as changed since then. */
export function changedSince(time: string | undefined): string | undefined {
  return time && subtractOverlap(time, CONFLUENCE_SYNC_OVERLAP_MS)
}

/** Fails once the connection is gone. */
export interface Refresh extends Site {
  store: (write: () => void) => void
}

interface Listing {
  isWholeSite: boolean
  onListed?: (count: number) => void
}

/**
 * Lists what changed since the last time, and returns those whose texts are to be read. Each answer is stored as it
 * comes, so that after a hitch the next refresh goes on from there.
 */
export async function mirrorListedDocs(
  refresh: Refresh,
  spaces: readonly ConfluenceSpace[],
  { isWholeSite, onListed }: Listing,
): Promise<Map<string, DocSummary>> {
  const { connection, store } = refresh
  const scope = confluenceSyncScope(spaces)
  // Before the pages are asked for: what changes while they are listed belongs to the next refresh.
  const startedAt = serviceTime(refresh)
  const changed = new Map<string, DocSummary>()
  let docsSynced = 0

  const saveCursor = (reached: Pick<ConfluencePageCursor, 'lastSyncedAt' | 'left'>) => {
    const now: ConfluencePageCursor = { spaceKeys: spaces.map(({ key }) => key), docsSynced, ...reached }
    store(() => {
      // Those of the site with fewer spaces have no use any more.
      if (isWholeSite) deleteSyncMetadataByScopePrefix(connection.id, syncScopes.pages)
      saveSyncMetadata(connection.id, 'confluence', scope, now)
    })
  }
  const read = async (lists: string[], since: string | undefined, reach?: (unread: string[]) => void) => {
    for await (const { docs, unread } of readConfluencePages(refresh, spaces, lists, changedSince(since))) {
      for (const doc of await storeDocs(refresh, docs)) changed.set(doc.id, doc)
      docsSynced += docs.length
      if (docs.length) onListed?.(docsSynced)
      reach?.(unread)
    }
  }
  let cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  const grown = cursor || !isWholeSite ? undefined : findGrownSite(connection.id, spaces)
  if (grown) {
    await read(confluencePageLists(grown.added), undefined)
    cursor = grown.cursor
  }
  const { lastSyncedAt, left } = cursor ?? {}
  if (left) docsSynced = cursor!.docsSynced
  const reach = (lists: string[]) => saveCursor({ lastSyncedAt, left: { startedAt, lists } })

  const lists = confluencePageLists(spaces, { isWholeSite })
  if (left) {
    await read(lists, left.startedAt)
    reach(left.lists)
  }
  try {
    await read(left?.lists ?? lists, lastSyncedAt, reach)
  } catch (error) {
    // Confluence doesn't take its links for ever.
    if (!left || !failedWith(error, 400, 404, 410)) throw error
    docsSynced = 0
    await read(lists, lastSyncedAt, reach)
  }
  saveCursor({ lastSyncedAt: startedAt })
  return changed
}

/**
 * For a site that has got new spaces since its pages were listed: only those of the new ones have yet to be. Nothing when
 * that listing never came to its end, or when there are many new ones.
 */
function findGrownSite(
  connectionId: string,
  spaces: readonly ConfluenceSpace[],
): { cursor: ConfluencePageCursor; added: ConfluenceSpace[] } | undefined {
  const cursor = latestSyncMetadata<ConfluencePageCursor>(connectionId, syncScopes.pages)
  if (!cursor?.lastSyncedAt || cursor.left) return undefined
  const known = new Set(cursor.spaceKeys)
  const added = spaces.filter(({ key }) => !known.has(key))
  return added.length <= MOST_NEW_SPACES ? { cursor, added } : undefined
}

/** Returns those whose texts are to be read. An earlier text is dropped at once, or it would pass for the present one. */
async function storeDocs({ connection, store }: Refresh, docs: readonly DocSummary[]): Promise<DocSummary[]> {
  const changed: DocSummary[] = []
  for (let start = 0; start < docs.length; start += DOCS_STORED_AT_ONCE) {
    await nextTurn()
    const portion = docs.slice(start, start + DOCS_STORED_AT_ONCE)
    store(() => {
      const states = listConfluenceDocBodyStates(portion.map(({ id }) => id))
      const outdated = portion.filter(({ id, updatedAt }) => {
        const state = states.get(id)
        return !state?.hasBody || state.updatedAt !== updatedAt
      })
      upsertConfluenceDocs(connection.id, portion)
      dropConfluenceDocBodies(outdated.map(({ id }) => id))
      changed.push(...outdated)
    })
  }
  return changed
}
