import type { ConnectionSummary } from '../../../shared/connections'
import type { AccessSource } from '../../requests/accessSource'
import type { ConfluenceSpace } from '../../store/confluenceSpaces'
import { listPages } from './listPages'

export interface SpaceReply {
  id: string
  key?: string
  name?: string
}

/** Every space that the credentials can see. */
export async function listConfluenceSpaces(
  connection: ConnectionSummary,
  access: AccessSource,
  limit = 25,
): Promise<ConfluenceSpace[]> {
  const spaces: ConfluenceSpace[] = []
  for await (const page of listPages<SpaceReply>(connection, access, `/wiki/api/v2/spaces?limit=${limit}`)) {
    spaces.push(...page.map(({ id, key = id, name = key }) => ({ id, key, name })))
  }
  return spaces
}
