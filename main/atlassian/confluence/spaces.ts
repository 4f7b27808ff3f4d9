import { currentAccess, type Site } from '../../http/accessSource'
import { failedWith, ProviderAuthError } from '../../http/errors'
import type { ConfluenceSpace } from '../../store/confluence/confluenceSpaces'
import { getJiraAccount } from '../jira/account'
import { atlassianSite } from '../readAccess'
import { listPages } from './listPages'

export interface SpaceReply {
  id: string
  key?: string
  name?: string
}

/** Lists every space that the credentials can see. */
export async function listConfluenceSpaces(site: Site, limit = 250): Promise<ConfluenceSpace[]> {
  const spaces: ConfluenceSpace[] = []
  for await (const page of listPages<SpaceReply>(site, `/wiki/api/v2/spaces?limit=${limit}`)) {
    spaces.push(...page.map(({ id, key = id, name = key }) => ({ id, key, name })))
  }
  return spaces
}

/**
 * Lists the spaces, or returns nothing where there is no Confluence for the account: the site has none, or only others
 * or other tokens may use it.
 */
export async function findConfluenceSpaces(site: Site): Promise<ConfluenceSpace[] | undefined> {
  const access = await currentAccess(site.access)
  if (typeof access !== 'string' && access.mode === 'basic') return undefined
  try {
    return await listConfluenceSpaces(site)
  } catch (error) {
    const isMissing = failedWith(error, 403, 404)
    const isRefused = error instanceof ProviderAuthError && (await isSignedIn(site))
    if (isMissing || isRefused) return undefined
    throw error
  }
}

/** The spaces that are shown: the one that the user chose by its id or key, or all without a choice. */
export function selectShownSpaces(spaces: readonly ConfluenceSpace[], chosen?: string): ConfluenceSpace[] {
  return spaces.filter(({ id, key }) => !chosen || id === chosen || key === chosen)
}

async function isSignedIn({ connection }: Site): Promise<boolean> {
  return getJiraAccount(atlassianSite(connection, 'jira-read')).then(
    () => true,
    () => false,
  )
}
