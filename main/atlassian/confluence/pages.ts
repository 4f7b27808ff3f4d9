import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import { type ConfluenceSpace, listConfluenceSpacesFromDb } from '../../store/confluence/confluenceSpaces'
import { findUserFromDb } from '../../store/jira/jiraUsers'
import { userId } from '../jira/recordIds'
import { storageToMarkdown } from '../richText/storageToMarkdown'
import { confluenceRequest } from './confluenceRequest'
import { type ConfluenceList, nextPath } from './listPages'

interface PageReply {
  id: string
  status?: string
  title?: string
  spaceId?: string
  createdAt?: string
  version?: { createdAt?: string; number?: number }
  body?: { storage?: { value?: string } }
  _links?: { webui?: string }
}

export const docId = (connectionId: string, pageId: string) => `${connectionId}:confluence-doc:${pageId}`

interface PageListing {
  limit?: number
  /**
   * Whether the spaces are all that there are. Then one list serves for all of them: every person may have a space,
   * which would make many lists.
   */
  isWholeSite?: boolean
}

/**
 * The first paths of the lists of the spaces' pages, the most recently changed first: one list for all, or one for
 * each.
 */
export function confluencePageLists(
  spaces: readonly ConfluenceSpace[],
  { limit = 250, isWholeSite = false }: PageListing = {},
): string[] {
  const filters = spaces.map(({ id }) => `space-id=${encodeURIComponent(id)}&`)
  return (isWholeSite && spaces.length ? [''] : filters).map(
    filter => `/wiki/api/v2/pages?${filter}status=current&limit=${limit}&sort=-modified-date`,
  )
}

/** How many pages one answer lists at the most. */
const PAGES_ASKED_BY_ID = 250

/** The paths of lists of the pages with these ids. Pages that are hidden, archived or deleted are missing in them. */
export function confluencePageListsById(externalIds: readonly string[]): string[] {
  const lists: string[] = []
  for (let start = 0; start < externalIds.length; start += PAGES_ASKED_BY_ID) {
    const ids = externalIds.slice(start, start + PAGES_ASKED_BY_ID).map(encodeURIComponent)
    lists.push(`/wiki/api/v2/pages?id=${ids.join(',')}&status=current&limit=${PAGES_ASKED_BY_ID}`)
  }
  return lists
}

interface ListedPages {
  docs: DocSummary[]
  /** Where this list goes on, followed by the lists that come after it. */
  unread: string[]
}

/** Reads lists of pages, one answer after the other, as far as the pages changed at or after a time. */
export async function* readConfluencePages(
  site: Site,
  spaces: readonly ConfluenceSpace[],
  lists: readonly string[],
  updatedSince = '',
): AsyncGenerator<ListedPages> {
  for (let unread = [...lists]; unread.length; ) {
    const [path, ...others] = unread
    const list = await confluenceRequest<ConfluenceList<PageReply>>(site, path!)
    const pages = list.results ?? []
    const docs = pages
      .map(page => mapPage(site.connection, spaces, page))
      .filter(({ updatedAt }) => updatedAt >= updatedSince)
    const isPast = pages.length > 0 && docs.length === 0
    const next = isPast ? undefined : await nextPath(site, list)
    unread = next ? [next, ...others] : others
    yield { docs, unread }
  }
}

/** Thrown for a page that is certainly no longer to be shown. The message says why. */
export class PageGone extends Error {
  override name = 'PageGone'
}

export const PAGE_DELETED = 'That page is no longer in Confluence.'

/** What is said of a page that is gone, by its status. Confluence goes on handing out what lies in its trash. */
const GONE: Record<string, string> = {
  trashed: PAGE_DELETED,
  deleted: PAGE_DELETED,
  archived: 'That page is archived in Confluence.',
}

/** Reads a page with its body. */
export async function getConfluencePage(site: Site, doc: DocSummary): Promise<ConfluenceDocument> {
  const path = `/wiki/api/v2/pages/${encodeURIComponent(doc.source.externalId)}?body-format=storage`
  const page = await confluenceRequest<PageReply>(site, path)
  const gone = GONE[page.status ?? '']
  if (gone) throw new PageGone(gone)
  const storage = page.body?.storage?.value ?? ''
  const spaces = listConfluenceSpacesFromDb(site.connection.id)
  // A page that was moved counts as unchanged, so only the page itself tells where it is now.
  const isPlaced = spaces.some(({ id }) => id === page.spaceId)
  const { source, spaceId } = isPlaced ? mapPage(site.connection, spaces, page) : doc
  const nameOf = (accountId: string) => findUserFromDb(userId(site.connection.id, accountId))?.displayName
  return {
    ...doc,
    source,
    spaceId,
    title: page.title || doc.title,
    updatedAt: pageUpdatedAt(page) ?? doc.updatedAt,
    body: { format: 'markdown', body: storageToMarkdown(storage, nameOf) },
    version: page.version?.number ?? 0,
  }
}

function mapPage(
  { id: connectionId, baseUrl = '' }: ConnectionSummary,
  spaces: readonly ConfluenceSpace[],
  page: PageReply,
): DocSummary {
  const { id, title, spaceId = 'unknown', _links } = page
  const spaceKey = spaces.find(space => space.id === spaceId)?.key ?? spaceId
  const url = `${baseUrl}/wiki${_links?.webui ?? `/spaces/${spaceKey}/pages/${id}`}`
  return {
    id: docId(connectionId, id),
    source: { providerId: 'confluence', externalId: id, url },
    title: title || `Confluence page ${id}`,
    spaceId: spaceKey,
    updatedAt: pageUpdatedAt(page) ?? new Date().toISOString(),
  }
}

function pageUpdatedAt({ version, createdAt }: PageReply): string | undefined {
  return utcTime(version?.createdAt) ?? utcTime(createdAt)
}
