import type { Site } from '../../http/accessSource'
import { type AtlassianRequestOptions, type AtlassianService, atlassianRequest } from '../atlassianRequest'

const JIRA: AtlassianService = {
  providerId: 'jira',
  capability: 'jira-read',
  missingAddress: 'Jira connection is missing its base URL or account email.',
  wrongLease: 'The QuartzMill Cloud lease does not allow Jira reads.',
  authErrorMessage: 'Jira rejected the saved credentials. Reconnect Jira and try again.',
}

/** `path` begins with "/rest/" and carries its query, encoded. */
export function jiraRequest<Answer>(
  site: Site,
  path: string,
  options?: AtlassianRequestOptions,
): Promise<Answer> {
  return atlassianRequest<Answer>(JIRA, site, path, options)
}
