import type {
  ConfluenceRefreshInput,
  ConfluenceRefreshResult,
  DocSummary,
} from '../../../shared/confluence/confluence'
import { failedWith, SyncCancelled } from '../../http/errors'
import { mapConcurrent } from '../../http/mapConcurrent'
import {
  deleteConfluenceDocs,
  listConfluenceDocsMissingBodies,
  listNewestDocsOfEachSpace,
  settleConfluenceDocBody,
  upsertConfluenceDocument,
} from '../../store/confluence/confluenceDocs'
import {
  type ConfluenceSpace,
  listConfluenceSpacesFromDb,
  upsertConfluenceSpaces,
} from '../../store/confluence/confluenceSpaces'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import { atlassianSite, requireConnectedJira, resolveAtlassianReadAccess } from '../readAccess'
import { ensureTextFormatVersion } from '../textFormat'
import { mirrorListedDocs, type Refresh } from './listedDocs'
import { getConfluencePage, PageGone } from './pages'
import { findConfluenceSpaces, selectShownSpaces } from './spaces'

export const NOT_CONNECTED = 'Connect Jira before loading Confluence docs.'

/** What a sync says of the pages that it lists. */
export const listingText = (doing: 'Reading' | 'Read', count: number) =>
  `${doing} Confluence pages · ${count.toLocaleString()}`

/** How many texts one refresh reads. A large site's are all here after several refreshes. */
const recentBodyPrefetchLimit = 25
const bodyPrefetchConcurrency = 4

/**
 * Lists the pages that changed since the last time, in these spaces or in all, and reads the newest texts. `onListed`
 * is told how many pages were listed so far.
 */
export async function refreshConfluenceDocs(
  { spaceKeys = [] }: ConfluenceRefreshInput = {},
  onListed?: (count: number) => void,
): Promise<ConfluenceRefreshResult> {
  const refresh = await beginRefresh()
  const { connection, store } = refresh
  ensureTextFormatVersion(connection.id)
  const listed = await findConfluenceSpaces(refresh)
  if (!listed)
    return { docs: listNewestDocsOfEachSpace(connection.id), bodiesPrefetched: 0, bodyPrefetchFailures: 0 }
  store(() => upsertConfluenceSpaces(connection.id, listed))
  const spaces = listConfluenceSpacesFromDb(connection.id).filter(
    ({ id, key }) => !spaceKeys.length || spaceKeys.includes(key) || spaceKeys.includes(id),
  )
  const changed = await mirrorListedDocs(refresh, spaces, { isWholeSite: !spaceKeys.length, onListed })
  const { activeConfluenceSpaceId } = getWorkspacePreferencesFromDb(getActiveWorkspaceId())
  const shown = selectShownSpaces(spaces, activeConfluenceSpaceId)
  const prefetched = await prefetchConfluenceBodies(refresh, selectDocsToRead(connection.id, changed, shown))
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

/**
 * Chooses the pages whose texts are to be read: those that changed, then the newest of those that were never read, at
 * first in the spaces that are shown, then in others.
 */
function selectDocsToRead(
  connectionId: string,
  changed: ReadonlyMap<string, DocSummary>,
  shown: readonly ConfluenceSpace[],
): DocSummary[] {
  const keys = shown.map(({ key }) => key)
  const unread = [keys, undefined].flatMap(spaceKeys =>
    listConfluenceDocsMissingBodies(connectionId, recentBodyPrefetchLimit, spaceKeys),
  )
  const docs = new Map([...changed.values(), ...unread].map(doc => [doc.id, doc]))
  return [...docs.values()].slice(0, recentBodyPrefetchLimit)
}

/** Reads the texts of pages. What can't be read is left to a later refresh, unless the page is gone. */
async function prefetchConfluenceBodies(
  refresh: Refresh,
  docs: readonly DocSummary[],
): Promise<Omit<ConfluenceRefreshResult, 'docs'>> {
  const { connection, store } = refresh
  const outcomes = await mapConcurrent(docs, bodyPrefetchConcurrency, async doc => {
    try {
      const document = await getConfluencePage(refresh, doc)
      store(() => upsertConfluenceDocument(connection.id, document))
      return 'read'
    } catch (error) {
      if (error instanceof SyncCancelled) throw error
      if (error instanceof PageGone) {
        store(() => deleteConfluenceDocs([doc.id]))
        return 'gone'
      }
      // A page that is hidden counts as read, or it would take up a place in every later refresh.
      if (failedWith(error, 404)) store(() => settleConfluenceDocBody(doc.id))
      return 'failed'
    }
  })
  return {
    bodiesPrefetched: outcomes.filter(outcome => outcome === 'read').length,
    bodyPrefetchFailures: outcomes.filter(outcome => outcome === 'failed').length,
  }
}
