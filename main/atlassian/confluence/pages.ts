import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import type { ConfluenceSpace } from '../../store/confluence/confluenceSpaces'
import { findUserFromDb } from '../../store/jira/jiraUsers'
import { userId } from '../jira/recordIds'
import { storageToMarkdown } from '../richText/storageToMarkdown'
import { confluenceRequest } from './confluenceRequest'
import { listPages } from './listPages'

interface PageReply {
  id: string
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
  /** Only what changed at or after that time. */
  updatedSince?: string
  /** The spaces are all that there are. Every person may have one, so they are not asked for one by one. */
  isWholeSite?: boolean
}

/** Newest change first, within each space or on the whole site. */
export async function listConfluencePages(
  site: Site,
  spaces: readonly ConfluenceSpace[],
  { limit = 50, updatedSince = '', isWholeSite = false }: PageListing = {},
): Promise<DocSummary[]> {
  const docs: DocSummary[] = []
  const filters = spaces.map(({ id }) => `space-id=${encodeURIComponent(id)}&`)
  for (const filter of isWholeSite && spaces.length ? [''] : filters) {
    const query = `${filter}limit=${limit}&sort=-modified-date`
    for await (const page of listPages<PageReply>(site, `/wiki/api/v2/pages?${query}`)) {
      const changed = page
        .map(reply => mapPage(site.connection, spaces, reply))
        .filter(({ updatedAt }) => updatedAt >= updatedSince)
      docs.push(...changed)
      if (page.length > 0 && changed.length === 0) break
    }
  }
  return docs
}

/** The page of a summary, with its body. */
export async function getConfluencePage(site: Site, doc: DocSummary): Promise<ConfluenceDocument> {
  const path = `/wiki/api/v2/pages/${encodeURIComponent(doc.source.externalId)}?body-format=storage`
  const page = await confluenceRequest<PageReply>(site, path)
  const storage = page.body?.storage?.value ?? ''
  const nameOf = (accountId: string) => findUserFromDb(userId(site.connection.id, accountId))?.displayName
  return {
    ...doc,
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
