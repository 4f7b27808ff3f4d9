import type { ConnectionSummary } from '../../../shared/connections'
import { type AccessSource, currentAccess } from '../../http/accessSource'
import { confluenceRequest, normalizeConfluenceNextPath } from './confluenceRequest'

export interface ConfluenceList<Value> {
  results?: Value[]
  _links?: { next?: string }
}

/** The pages of a Confluence list, one after the other from the first. */
export async function* listPages<Value>(
  connection: ConnectionSummary,
  access: AccessSource,
  firstPath: string,
): AsyncGenerator<Value[]> {
  for (let path: string | undefined = firstPath; path; ) {
    const list: ConfluenceList<Value> = await confluenceRequest(connection, access, path)
    yield list.results ?? []
    const next = list._links?.next
    path = next && normalizeConfluenceNextPath(next, await currentAccess(access))
  }
}
