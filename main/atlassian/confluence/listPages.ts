import { currentAccess, type Site } from '../../http/accessSource'
import { confluenceRequest, normalizeConfluenceNextPath } from './confluenceRequest'

export interface ConfluenceList<Value> {
  results?: Value[]
  _links?: { next?: string }
}

/** The pages of a Confluence list, one after the other from the first. */
export async function* listPages<Value>(site: Site, firstPath: string): AsyncGenerator<Value[]> {
  for (let path: string | undefined = firstPath; path; ) {
    const list: ConfluenceList<Value> = await confluenceRequest(site, path)
    yield list.results ?? []
    path = await nextPath(site, list)
  }
}

/** Where a list goes on; nothing at its end. */
export async function nextPath(site: Site, list: ConfluenceList<unknown>): Promise<string | undefined> {
  const next = list._links?.next
  return next && normalizeConfluenceNextPath(next, await currentAccess(site.access))
}
