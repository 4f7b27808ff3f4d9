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
    const next = list._links?.next
    path = next && normalizeConfluenceNextPath(next, await currentAccess(site.access))
  }
}
