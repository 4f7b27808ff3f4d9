import type {
  ConfluenceDocument,
  ConfluenceRefreshInput,
  ConfluenceRefreshResult,
  DocSummary,
} from '../../../shared/confluence/confluence'
import type { Site } from '../../http/accessSource'
import { failedWith, SyncCancelled } from '../../http/errors'
import { mapConcurrent } from '../../http/mapConcurrent'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import {
  dropConfluenceDocBodies,
  listConfluenceDocBodyStates,
  listConfluenceDocsMissingBodies,
  listNewestDocsOfEachSpace,
  upsertConfluenceDocs,
  upsertConfluenceDocument,
} from '../../store/confluence/confluenceDocs'
import {
  type ConfluenceSpace,
  listConfluenceSpacesFromDb,
  upsertConfluenceSpaces,
} from '../../store/confluence/confluenceSpaces'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { nextTurn } from '../../store/nextTurn'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { atlassianSite, requireConnectedJira, resolveAtlassianReadAccess } from '../readAccess'
import { ensureTextFormatVersion } from '../textFormat'
import { getConfluencePage, listConfluencePages } from './pages'
import { findConfluenceSpaces } from './spaces'

export const CONFLUENCE_SYNC_OVERLAP_MS = 600_000
export const NOT_CONNECTED = 'Connect Jira before loading Confluence docs.'

/** A large site fills its cache over several refreshes. */
const recentBodyPrefetchLimit = 25
const bodyPrefetchConcurrency = 4

/** More of them at once would hold up the page's requests. */
const DOCS_STORED_AT_ONCE = 200

/** How far the pages of a set of spaces are listed. */
export interface ConfluencePageCursor {
  spaceKeys: string[]
  lastSyncedAt: string
  docsSynced: number
}

export function confluenceSyncScope(spaces: readonly ConfluenceSpace[]): string {
  const keys = spaces.map(({ key }) => key).sort()
  return `${syncScopes.pages}${keys.join(',') || 'all'}`
}

interface Refresh extends Site {
  store: (write: () => void) => void
}

/** Lists what changed since the last time and reads the newest texts. Without space keys, that of every space. */
export async function refreshConfluenceDocs({
  spaceKeys = [],
}: ConfluenceRefreshInput = {}): Promise<ConfluenceRefreshResult> {
  const refresh = await beginRefresh()
  const { connection, store } = refresh
  ensureTextFormatVersion(connection.id)
  const listed = await findConfluenceSpaces(refresh)
  if (!listed)
    return { docs: listNewestDocsOfEachSpace(connection.id), bodiesPrefetched: 0, bodyPrefetchFailures: 0 }
  // Before the pages are asked for: what changes while they are listed belongs to the next refresh.
  const lastSyncedAt = serviceTime(refresh)
  store(() => upsertConfluenceSpaces(connection.id, listed))
  const spaces = listConfluenceSpacesFromDb(connection.id).filter(
    ({ id, key }) => !spaceKeys.length || spaceKeys.includes(key) || spaceKeys.includes(id),
  )

  const scope = confluenceSyncScope(spaces)
  const cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  const docs = await listConfluencePages(refresh, spaces, {
    updatedSince: cursor && subtractOverlap(cursor.lastSyncedAt, CONFLUENCE_SYNC_OVERLAP_MS),
    isWholeSite: !spaceKeys.length,
  })
  const changed = await storeListedDocs(refresh, docs)
  const prefetched = await prefetchConfluenceBodies(refresh, selectDocsToRead(connection.id, changed))
  const reached: ConfluencePageCursor = {
    spaceKeys: spaces.map(({ key }) => key),
    lastSyncedAt,
    docsSynced: docs.length,
  }
  store(() => saveSyncMetadata(connection.id, 'confluence', scope, reached))
  return { docs: listNewestDocsOfEachSpace(connection.id), ...prefetched }
}

async function beginRefresh(): Promise<Refresh> {
  const connection = requireConnectedJira(NOT_CONNECTED)
  await resolveAtlassianReadAccess(connection, 'confluence-read')
  return {
    ...atlassianSite(connection, 'confluence-read'),
    store: write => {
      if (!storeWhileConnected(connection.id, write)) throw new Error(NOT_CONNECTED)
    },
  }
}

/** Returns those whose texts are to be read. An earlier text is dropped at once, or it would pass for the present one. */
async function storeListedDocs(
  { connection, store }: Refresh,
  docs: readonly DocSummary[],
): Promise<Map<string, DocSummary>> {
  const changed = new Map<string, DocSummary>()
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
      for (const doc of outdated) changed.set(doc.id, doc)
    })
  }
  return changed
}

/** What changed, then the newest of those whose texts were never read. */
function selectDocsToRead(connectionId: string, changed: ReadonlyMap<string, DocSummary>): DocSummary[] {
  const missing = listConfluenceDocsMissingBodies(connectionId, recentBodyPrefetchLimit)
  const unread = missing.filter(({ id }) => !changed.has(id))
  return [...changed.values(), ...unread].slice(0, recentBodyPrefetchLimit)
}

/** A text that can't be read is read by a later refresh, unless its page is gone. */
async function prefetchConfluenceBodies(
  refresh: Refresh,
  docs: readonly DocSummary[],
): Promise<Omit<ConfluenceRefreshResult, 'docs'>> {
  const { connection, store } = refresh
  const read = await mapConcurrent(docs, bodyPrefetchConcurrency, async doc => {
    try {
      const document = await getConfluencePage(refresh, doc)
      store(() => upsertConfluenceDocument(connection.id, document))
      return true
    } catch (error) {
      if (error instanceof SyncCancelled) throw error
      if (failedWith(error, 404)) store(() => upsertConfluenceDocument(connection.id, withoutText(doc)))
      return false
    }
  })
  const bodiesPrefetched = read.filter(Boolean).length
  return { bodiesPrefetched, bodyPrefetchFailures: read.length - bodiesPrefetched }
}

/** Otherwise pages that were deleted would take up every later refresh. */
function withoutText(doc: DocSummary): ConfluenceDocument {
  return { ...doc, body: { format: 'markdown', body: '' }, version: 0 }
}
