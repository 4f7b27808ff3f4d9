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

/** Each of them costs a request of its own, and a few hundred are enough to list a large site anew. */
const MOST_NEW_SPACES = 20

/** A page that is opened to more people, restored, moved or deleted counts as unchanged: only a whole list tells. */
const WHOLE_LIST_EVERY_MS = DAY_MS

/** More of them at once would hold up the page's requests. */
const DOCS_STORED_AT_ONCE = 200

/** How far the pages of a set of spaces are listed. */
export interface ConfluencePageCursor {
  spaceKeys: string[]
  /** Absent until all of them were listed once. */
  lastSyncedAt?: string
  /** When the last reading began that listed all pages of the site, changed or not. */
  wholeAt?: string
  docsSynced: number
  /** What a refresh that broke off has left to read. All that changed since it began is newer. */
  left?: { startedAt: string; lists: string[]; isWhole?: boolean }
}

export function isWholeListDue(site: Site, { wholeAt = '' }: ConfluencePageCursor): boolean {
  return !(Date.parse(serviceTime(site)) - Date.parse(wholeAt) < WHOLE_LIST_EVERY_MS)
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
  // Before the pages are asked for: what changes while they are listed belongs to the next refresh.
  const startedAt = serviceTime(refresh)
  const changed = new Map<string, DocSummary>()
  const listedIds = new Set<string>()
  let docsSynced = 0

  const saveCursor = (reached: Pick<ConfluencePageCursor, 'lastSyncedAt' | 'wholeAt' | 'left'>) => {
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
      for (const { source } of docs) listedIds.add(source.externalId)
      docsSynced += docs.length
      if (docs.length) onListed?.(docsSynced)
      // Lists end with the credentials, too, so that an end counts only once the refresh is through.
      if (unread.length) reach?.(unread)
    }
  }
  let cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  const grown = cursor || !isWholeSite ? undefined : findGrownSite(connection.id, spaces)
  if (grown) {
    await read(confluencePageLists(grown.added), undefined)
    cursor = grown.cursor
  }
  const { lastSyncedAt, wholeAt, left } = cursor ?? {}
  const isWhole = isWholeSite && readsAllPages(refresh, cursor)
  const since = isWhole ? undefined : lastSyncedAt
  if (left) docsSynced = cursor!.docsSynced
  const reach = (lists: string[]) =>
    saveCursor({ lastSyncedAt, wholeAt, left: { startedAt, lists, isWhole } })

  const lists = confluencePageLists(spaces, { isWholeSite })
  if (left) {
    await read(lists, left.startedAt)
    reach(left.lists)
  }
  try {
    await read(left?.lists ?? lists, since, reach)
  } catch (error) {
    // Confluence doesn't take its links for ever.
    if (!left || !failedWith(error, 400, 404, 410)) throw error
    docsSynced = 0
    await read(lists, since, reach)
  }
  // Until all were listed once, none that is here can be gone.
  if (isWhole && lastSyncedAt) {
    const unlisted = listUnlistedConfluenceDocs(connection.id, listedIds)
    // Pages change places while they are listed, and an earlier refresh may have listed the first of them.
    await read(confluencePageListsById(unlisted.map(doc => doc.external_id)), undefined)
    await dropDocs(
      refresh,
      unlisted.filter(doc => !listedIds.has(doc.external_id)),
    )
  }
  saveCursor({ lastSyncedAt: startedAt, wholeAt: isWhole ? startedAt : wholeAt })
  return changed
}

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
