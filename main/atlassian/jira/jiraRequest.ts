/*
 * Binds the general calls for reading and for changing to one description of Jira, `JIRA`, so that
 * both pass on the same provider id and the same error messages.
 */
import type { Site } from '../../http/accessSource'
import {
  type AtlassianChange,
  type AtlassianQuestion,
  type AtlassianService,
  askAtlassian,
  changeAtlassian,
} from '../atlassianRequest'

const JIRA: AtlassianService = {
  providerId: 'jira',
  capability: 'jira-read',
  missingAddress: 'Jira connection is missing its base URL or account email.',
  wrongLease: 'The QuartzMill Cloud lease does not allow Jira reads.',
  authErrorMessage: 'Jira rejected the saved credentials. Reconnect Jira and try again.',
}

/** Reads from Jira. `path` begins with "/rest/" and carries its query, encoded. */
export function jiraRequest<Answer>(site: Site, path: string, question?: AtlassianQuestion): Promise<Answer> {
  return askAtlassian<Answer>(JIRA, site, path, question)
}

/**
 * The answer can be undefined here, unlike that of `jiraRequest`, so a caller must allow for a
 * change that returns nothing.
 */
export function changeJira<Answer>(
  site: Site,
  path: string,
  change: AtlassianChange,
): Promise<Answer | undefined> {
  return changeAtlassian<Answer>(JIRA, site, path, change)
}
