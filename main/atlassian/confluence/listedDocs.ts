import type { DocSummary } from '../../../shared/confluence/confluence'
import { DAY_MS } from '../../../shared/dayMs'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import {
  deleteConfluenceDocs,
  dropConfluenceDocBodies,
  listConfluenceDocBodyStates,
  listUnlistedConfluenceDocs,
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
import { getJiraAccount } from '../jira/account'
import { atlassianSite } from '../readAccess'
import { confluencePageLists, confluencePageListsById, readConfluencePages } from './pages'

const CONFLUENCE_SYNC_OVERLAP_MS = 600_000

/**
 * With more new spaces than this, all pages are listed anew. Each space costs a request of its own, and a few hundred
 * requests list a large site.
 */
const MOST_NEW_SPACES = 20

/**
 * How often all pages are listed. A page that is opened to more people, restored, moved or deleted counts as unchanged,
 * so that only a whole list tells of it.
 */
const WHOLE_LIST_EVERY_MS = DAY_MS

/** How many pages are stored at once. More of them would hold up the requests of the window. */
const DOCS_STORED_AT_ONCE = 200

/** How far the pages of a set of spaces are listed. */
export interface ConfluencePageCursor {
  spaceKeys: string[]
  /** When the last refresh began that came to its end. Absent until all pages were listed once. */
  lastSyncedAt?: string
  /** When the last refresh began that listed all pages of the site, changed or not. */
  wholeAt?: string
  docsSynced: number
  /**
   * What a refresh that broke off has left to read. Pages that changed since it began have moved to the top of the
   * lists, and are read besides.
   */
  left?: { startedAt: string; lists: string[]; isWhole?: boolean }
}

export function isWholeListDue(site: Site, { wholeAt }: ConfluencePageCursor): boolean {
  if (!wholeAt) return true
  return Date.parse(serviceTime(site)) - Date.parse(wholeAt) >= WHOLE_LIST_EVERY_MS
}

export function confluenceSyncScope(spaces: readonly ConfluenceSpace[]): string {
  const keys = spaces.map(({ key }) => key).sort()
  return `${syncScopes.pages}${keys.join(',') || 'all'}`
}

/** The time from which on a page counts as changed since `time`: some minutes earlier, to miss none. */
export function changedSince(time: string | undefined): string | undefined {
  return time && subtractOverlap(time, CONFLUENCE_SYNC_OVERLAP_MS)
}

/** One refresh of the pages that are mirrored here. */
export interface Refresh extends Site {
  /** Stores something. Fails once the connection is gone. */
  store: (write: () => void) => void
}

interface Listing {
  /** Whether the spaces are all that the site has. */
  isWholeSite: boolean
  onListed?: (count: number) => void
}

interface ListReading {
  /** Only pages that changed since this time are read. */
  since?: string
  /** Is told after each answer which lists are still to be read. */
  noteUnread?: (lists: string[]) => void
}

/**
 * Lists what changed since the last time, or all pages once a day, and returns those whose texts are to be read. Each
 * answer is stored as it comes, so that after a hitch the next refresh goes on from there.
 */
export async function mirrorListedDocs(
  refresh: Refresh,
  spaces: readonly ConfluenceSpace[],
  { isWholeSite, onListed }: Listing,
): Promise<Map<string, DocSummary>> {
  const { connection, store } = refresh
  const scope = confluenceSyncScope(spaces)
  // The time is taken before the pages are asked for: what changes while they are listed belongs to the next refresh.
  const startedAt = serviceTime(refresh)
  const changed = new Map<string, DocSummary>()
  const listedIds = new Set<string>()
  let docsSynced = 0

  const saveCursor = (reached: Pick<ConfluencePageCursor, 'lastSyncedAt' | 'wholeAt' | 'left'>) => {
    const spaceKeys = spaces.map(({ key }) => key)
    const record: ConfluencePageCursor = { spaceKeys, docsSynced, ...reached }
    store(() => {
      // Cursors from when the site had fewer spaces have no use any more.
      if (isWholeSite) deleteSyncMetadataByScopePrefix(connection.id, syncScopes.pages)
      saveSyncMetadata(connection.id, 'confluence', scope, record)
    })
  }
  const readLists = async (lists: readonly string[], { since, noteUnread }: ListReading = {}) => {
    for await (const { docs, unread } of readConfluencePages(refresh, spaces, lists, changedSince(since))) {
      for (const doc of await storeDocs(refresh, docs)) changed.set(doc.id, doc)
      for (const { source } of docs) listedIds.add(source.externalId)
      docsSynced += docs.length
      if (docs.length) onListed?.(docsSynced)
      // A list also ends when the credentials run out, so its end counts only once the whole refresh is through.
      if (unread.length) noteUnread?.(unread)
    }
  }
  let cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  const grown = cursor || !isWholeSite ? undefined : findGrownSite(connection.id, spaces)
  if (grown) {
    await readLists(confluencePageLists(grown.added))
    cursor = grown.cursor
  }
  const { lastSyncedAt, wholeAt, left } = cursor ?? {}
  const isWhole = isWholeSite && readsAllPages(refresh, cursor)
  const since = isWhole ? undefined : lastSyncedAt
  if (cursor?.left) docsSynced = cursor.docsSynced
  const noteUnread = (unread: string[]) =>
    saveCursor({ lastSyncedAt, wholeAt, left: { startedAt, lists: unread, isWhole } })

  const lists = confluencePageLists(spaces, { isWholeSite })
  if (left) {
    // What changed since the earlier refresh began isn't in the lists that it has left to read.
    await readLists(lists, { since: left.startedAt })
    noteUnread(left.lists)
  }
  try {
    await readLists(left?.lists ?? lists, { since, noteUnread })
  } catch (error) {
    // Confluence refuses the paths of lists that are too old, and then these are read from their beginnings.
    if (!left || !failedWith(error, 400, 404, 410)) throw error
    docsSynced = 0
    await readLists(lists, { since, noteUnread })
  }
  // Until all pages were listed once, none of those that are stored can be gone.
  if (isWhole && lastSyncedAt) {
    const unlisted = listUnlistedConfluenceDocs(connection.id, listedIds)
    // They are asked for by their ids: pages change places while they are listed, and an earlier refresh may have
    // listed the first ones.
    await readLists(confluencePageListsById(unlisted.map(doc => doc.external_id)))
    await dropDocs(
      refresh,
      unlisted.filter(doc => !listedIds.has(doc.external_id)),
    )
  }
  saveCursor({ lastSyncedAt: startedAt, wholeAt: isWhole ? startedAt : wholeAt })
  return changed
}

/** Whether this refresh lists all pages, as one does that goes on with a whole list. */
function readsAllPages(site: Site, cursor: ConfluencePageCursor | undefined): boolean {
  if (!cursor?.lastSyncedAt) return true
  return cursor.left ? !!cursor.left.isWhole : isWholeListDue(site, cursor)
}

async function dropDocs({ connection, store }: Refresh, docs: readonly { id: string }[]): Promise<void> {
  if (!docs.length) return
  // Someone who isn't signed in is told of no pages, and only this request says so.
  await getJiraAccount(atlassianSite(connection, 'jira-read'))
  await inPortions(docs, portion => store(() => deleteConfluenceDocs(portion.map(({ id }) => id))))
}

/**
 * Finds out which spaces a site has got since its pages were last listed: only the pages of these have yet to be
 * listed. Returns nothing when that listing never came to its end, or when there are many new spaces.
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

/**
 * Stores the listed pages, and returns those whose texts are to be read. An earlier text is dropped at once, or it
 * would pass for the present one.
 */
async function storeDocs({ connection, store }: Refresh, docs: readonly DocSummary[]): Promise<DocSummary[]> {
  const changed: DocSummary[] = []
  await inPortions(docs, portion =>
    store(() => {
      const states = listConfluenceDocBodyStates(portion.map(({ id }) => id))
      const outdated = portion.filter(({ id, updatedAt }) => {
        const state = states.get(id)
        return !state?.hasBody || state.updatedAt !== updatedAt
      })
      upsertConfluenceDocs(connection.id, portion)
      dropConfluenceDocBodies(outdated.map(({ id }) => id))
      changed.push(...outdated)
    }),
  )
  return changed
}

async function inPortions<Item>(
  items: readonly Item[],
  work: (portion: readonly Item[]) => void,
): Promise<void> {
  for (let start = 0; start < items.length; start += DOCS_STORED_AT_ONCE) {
    await nextTurn()
    work(items.slice(start, start + DOCS_STORED_AT_ONCE))
  }
}
