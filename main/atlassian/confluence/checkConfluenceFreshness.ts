import type { DocSummary } from '../../../shared/confluence/confluence'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Site } from '../../http/accessSource'
import {
  listConfluenceDocBodyStates,
  listConfluenceDocsMissingBodies,
} from '../../store/confluence/confluenceDocs'
import { type ConfluenceSpace, listConfluenceSpacesFromDb } from '../../store/confluence/confluenceSpaces'
import { getSyncMetadata } from '../../store/sync/syncMetadata'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import type { Finding } from '../../sync/ProviderSync'
import { atlassianSite } from '../readAccess'
import { type ConfluencePageCursor, changedSince, confluenceSyncScope, isWholeListDue } from './listedDocs'
import { confluencePageLists, readConfluencePages } from './pages'
import { findConfluenceSpaces, selectShownSpaces } from './spaces'

const CONFLUENCE_PROBE_LIMIT = 10
const BODIES_LOOKED_FOR = 25

/**
 * Finds out whether there are new pages in the chosen space, or in any space without a choice. Returns nothing where
 * there is no Confluence.
 */
export async function checkConfluenceFreshness(connection: ConnectionSummary): Promise<Finding | undefined> {
  const site = atlassianSite(connection, 'confluence-read')
  const listed = await findConfluenceSpaces(site)
  if (!listed) return undefined
  const cached = listConfluenceSpacesFromDb(connection.id)
  const chosen = getWorkspacePreferencesFromDb(getActiveWorkspaceId()).activeConfluenceSpaceId
  const spaces = selectShownSpaces(listed.length ? listed : cached, chosen)
  if (!spaces.length) return { freshness: 'unknown', pendingSummary: { spaces: 0 } }

  // A sync reads all spaces, whichever the user has chosen, and notes for all of them how far it came.
  const scope = confluenceSyncScope(joinSpaces(cached, listed))
  const cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  // A list that never came to its end counts as news without asking, and so does one that is due to be read as a whole.
  const changed =
    cursor?.lastSyncedAt && !cursor.left && !isWholeListDue(site, cursor)
      ? await findChangedDocs(site, spaces, { since: cursor.lastSyncedAt, isWholeSite: !chosen })
      : undefined
  const keys = spaces.map(({ key }) => key)
  const missingBodyCount = listConfluenceDocsMissingBodies(connection.id, BODIES_LOOKED_FOR, keys).length
  const isFresh = changed?.length === 0 && missingBodyCount === 0
  return {
    ...(chosen && { scopeType: 'confluence-space', scopeKey: chosen }),
    freshness: isFresh ? 'up_to_date' : 'changes_available',
    lastSyncedAt: cursor?.lastSyncedAt,
    pendingSummary: { spaces: keys, changedDocs: changed?.length, missingBodyCount },
  }
}

async function findChangedDocs(
  site: Site,
  spaces: readonly ConfluenceSpace[],
  { since, isWholeSite }: { since: string; isWholeSite: boolean },
): Promise<DocSummary[]> {
  const lists = confluencePageLists(spaces, { limit: CONFLUENCE_PROBE_LIMIT, isWholeSite })
  const docs: DocSummary[] = []
  for await (const page of readConfluencePages(site, spaces, lists, changedSince(since)))
    docs.push(...page.docs)
  const mirrored = listConfluenceDocBodyStates(docs.map(({ id }) => id))
  return docs.filter(({ id, updatedAt }) => mirrored.get(id)?.updatedAt !== updatedAt)
}

/** The spaces that a refresh would go by: the cached ones, joined by those that Confluence lists now. */
function joinSpaces(
  cached: readonly ConfluenceSpace[],
  listed: readonly ConfluenceSpace[],
): ConfluenceSpace[] {
  return [...new Map([...cached, ...listed].map(space => [space.id, space])).values()]
}
