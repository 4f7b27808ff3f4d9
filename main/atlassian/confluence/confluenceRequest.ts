import type { Site } from '../../http/accessSource'
import type { ProviderReadAccess } from '../../http/providerAccess'
import {
  type AtlassianChange,
  type AtlassianQuestion,
  type AtlassianService,
  askAtlassian,
  changeAtlassian,
} from '../atlassianRequest'

const CONFLUENCE: AtlassianService = {
  providerId: 'confluence',
  capability: 'confluence-read',
  missingAddress: 'Atlassian connection is missing its base URL or account email.',
  wrongLease: 'The QuartzMill Cloud lease does not allow Confluence reads.',
  readOnlyLease: 'This QuartzMill Cloud connection is read-only. Manage write access in QuartzMill Cloud.',
  authErrorMessage: 'Confluence rejected the saved Atlassian credentials. Reconnect Jira and try again.',
  wrongToken: 'Confluence needs an API token without scopes. Reconnect Jira with one and try again.',
}

/** Reads from Confluence. It has no connection of its own, so the site's is the one to Jira. */
export function confluenceRequest<Answer>(
  site: Site,
  path: string,
  question?: AtlassianQuestion,
): Promise<Answer> {
  return askAtlassian<Answer>(CONFLUENCE, site, path, question)
}

export function changeConfluence<Answer>(
  site: Site,
  path: string,
  change: AtlassianChange,
): Promise<Answer | undefined> {
  return changeAtlassian<Answer>(CONFLUENCE, site, path, change)
}

/**
 * The path of a list's next page. Only the path and the query of Confluence's link are followed, so that a list never
 * takes the credentials to another site.
 */
export function normalizeConfluenceNextPath(next: string, access: ProviderReadAccess): string {
  const { pathname, search } = new URL(next, 'https://site')
  const prefix = typeof access === 'string' ? '' : new URL(access.apiBase).pathname.replace(/\/$/, '')
  const path = pathname.startsWith(`${prefix}/`) ? pathname.slice(prefix.length) : pathname
  // Without a slash, the path of a link such as "x:@else.example" would be read as a part of the site's name.
  return (path.startsWith('/') ? path : `/${path}`) + search
}
