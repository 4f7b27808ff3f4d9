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

/** Whether Confluence has new pages in the chosen space, or in any without a choice. Nothing where there is none. */
export async function checkConfluenceFreshness(connection: ConnectionSummary): Promise<Finding | undefined> {
  const site = atlassianSite(connection, 'confluence-read')
  const listed = await findConfluenceSpaces(site)
  if (!listed) return undefined
  const cached = listConfluenceSpacesFromDb(connection.id)
  const chosen = getWorkspacePreferencesFromDb(getActiveWorkspaceId()).activeConfluenceSpaceId
  const spaces = selectShownSpaces(listed.length ? listed : cached, chosen)
  if (!spaces.length) return { freshness: 'unknown', pendingSummary: { spaces: 0 } }

  // A sync reads all spaces, whichever is looked at.
  const scope = confluenceSyncScope(joinSpaces(cached, listed))
  const cursor = getSyncMetadata<ConfluencePageCursor>(connection.id, scope)
  // What was never listed to its end is new, and so may all pages be a day later: a refresh lists them soon enough.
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

/** A refresh goes by the cached spaces once those that are listed have joined them. */
function joinSpaces(
  cached: readonly ConfluenceSpace[],
  listed: readonly ConfluenceSpace[],
): ConfluenceSpace[] {
  return [...new Map([...cached, ...listed].map(space => [space.id, space])).values()]
}
