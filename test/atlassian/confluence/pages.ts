/*
 * Answers requests for spaces and pages from the lists kept in the site, and adds new pages to
 * them. The two list routes filter first and hand the matches to cursorPage, which calls the reply
 * writer just for the entries it cuts out. Creating a page runs through its refusals in a fixed
 * order, then stores the page in site.pages, where the reading routes find it. A request without a
 * caller gets empty lists, a 404 for a single page and a 401 for a new one.
 */
import { confluenceRefusal } from '../refusal'
import type { Call, Routes, Site } from '../site'
import type { SitePage, SiteSpace } from '../siteData'
import { checkStorage } from './checkStorage'
import { cursorPage } from './cursorPage'

/**
 * Reads repeated and comma-separated parameters alike: "keys=A,B&keys=C" gives A, B and C. An
 * absent parameter gives an empty list, which the id and key filters take as no restriction.
 */
const list = (query: URLSearchParams, name: string) => query.getAll(name).flatMap(text => text.split(','))

const spaceStatus = ({ archived }: SiteSpace) => (archived ? 'archived' : 'current')

function spaceReply(space: SiteSpace): object {
  const { id, key, name } = space
  return { id, key, name, type: 'global', status: spaceStatus(space), _links: { webui: `/spaces/${key}` } }
}

function pageReply({ spaces, url }: Site, page: SitePage, bodyFormat: string | null): object {
  const { id, title, spaceId, authorId, parentId = null, created, version, status, body } = page
  const key = spaces.find(space => space.id === spaceId)?.key
  // A space becomes "+", so "Release notes" gives "Release+notes". A plus in the title is already
  // "%2B" by then, so the two can't be confused.
  const name = encodeURIComponent(title).replaceAll('%20', '+')
  return {
    id,
    status,
    title,
    spaceId,
    parentId,
    parentType: parentId ? 'page' : null,
    authorId,
    ownerId: authorId,
    createdAt: created,
    version: {
      number: version.number,
      createdAt: version.created,
      authorId: version.authorId,
      message: '',
      minorEdit: false,
    },
    body: bodyFormat === 'storage' ? { storage: { representation: 'storage', value: body } } : {},
    _links: {
      webui:
        status === 'draft' ? `/pages/resumedraft.action?draftId=${id}` : `/spaces/${key}/pages/${id}/${name}`,
      base: `${url}/wiki`,
    },
  }
}

function createPage({ site, caller, body }: Call) {
  const refuse = (title: string) => confluenceRefusal(400, 'INVALID_REQUEST_PARAMETER', title)
  if (!caller) throw confluenceRefusal(401, 'UNAUTHORIZED', 'Unauthorized')
  const {
    spaceId,
    status = 'current',
    title = '',
    parentId,
    body: written,
  } = body as Partial<SitePage> & { body?: unknown }
  const { representation, value = '' } = (written ?? {}) as { representation?: string; value?: string }
  if (!site.spaces.some(({ id }) => id === spaceId))
    throw confluenceRefusal(404, 'NOT_FOUND', 'Space does not exist.')
  if (status !== 'draft' && !title) throw refuse('Title is required to publish a page.')
  if (title.length > 255) throw refuse('Title cannot be longer than 255 characters.')
  // Just current pages of the same space claim a title, so drafts may share one and an archived
  // page doesn't block its reuse.
  if (
    status !== 'draft' &&
    site.pages.some(page => page.status === 'current' && page.spaceId === spaceId && page.title === title)
  ) {
    throw refuse(
      'A page with this title already exists: A page already exists with the same TITLE in this space',
    )
  }
  if (written && representation !== 'storage') throw refuse(`Unsupported representation: ${representation}`)
  // This is the last check before anything changes: newId() and the push come later, so a refused
  // request uses up no id and stores no page.
  checkStorage(value)
  // One moment serves both the page and its first version, so a new page sorts alike by creation
  // and by modification.
  const created = new Date(site.now()).toISOString()
  const authorId = caller.accountId
  const version = { number: 1, created, authorId }
  const page: SitePage = {
    id: site.newId(),
    spaceId: spaceId!,
    parentId,
    title,
    status,
    authorId,
    created,
    version,
    body: value,
  }
  site.pages.push(page)
  return { body: pageReply(site, page, 'storage') }
}

export const confluenceRoutes: Routes = {
  'GET /wiki/api/v2/spaces': call => {
    const keys = list(call.query, 'keys')
    const ids = list(call.query, 'ids')
    const spaces = call.caller ? call.site.spaces : []
    const status = call.query.get('status')
    const wanted = spaces.filter(
      space =>
        (!keys.length || keys.includes(space.key)) &&
        (!ids.length || ids.includes(space.id)) &&
        (!status || status === spaceStatus(space)),
    )
    return cursorPage(call, '/wiki/api/v2/spaces', wanted, spaceReply)
  },

  'GET /wiki/api/v2/pages': call => {
    const { site, caller, query } = call
    const ids = list(query, 'id')
    const spaceIds = list(query, 'space-id')
    const statuses = query.has('status') ? list(query, 'status') : ['current', 'archived']
    // filter() makes a new array, so the sort and reverse below leave the order of site.pages
    // alone.
    const pages = (caller ? site.pages : []).filter(
      ({ id, spaceId, status, restricted }) =>
        !restricted &&
        (!ids.length || ids.includes(id)) &&
        (!spaceIds.length || spaceIds.includes(spaceId)) &&
        statuses.includes(status),
    )
    const sort = query.get('sort') ?? 'id'
    // endsWith() lets "modified-date" and "-modified-date" pick the same time; the minus is dealt
    // with after sorting.
    const read = (page: SitePage) => (sort.endsWith('modified-date') ? page.version.created : page.created)
    if (sort !== 'id') pages.sort((a, b) => (read(a) < read(b) ? -1 : read(a) > read(b) ? 1 : 0))
    if (sort.startsWith('-')) pages.reverse()
    return cursorPage(call, '/wiki/api/v2/pages', pages, page =>
      pageReply(site, page, query.get('body-format')),
    )
  },

  'GET /wiki/api/v2/pages/{id}': ({ site, caller, params, query }) => {
    const page = caller && site.pages.find(({ id }) => id === params.id)
    // An unknown id, a restricted page and a draft not asked for with get-draft=true get the same
    // 404, so the caller can't tell them apart.
    if (!page || page.restricted || (page.status === 'draft' && query.get('get-draft') !== 'true')) {
      throw confluenceRefusal(404, 'NOT_FOUND', 'Not Found')
    }
    return { body: pageReply(site, page, query.get('body-format')) }
  },

  'POST /wiki/api/v2/pages': createPage,
}
