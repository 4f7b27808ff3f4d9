import type { Site } from '../../http/accessSource'
import { failedWith, SyncCancelled } from '../../http/errors'
import { jiraRequest } from './jiraRequest'

/** Where a site keeps what has no field of one name everywhere. */
export interface SiteFields {
  sprint: string
  /** Projects of either kind have a field of their own. */
  storyPoints: string[]
}

/** What most sites have. */
const USUAL_FIELDS: SiteFields = { sprint: 'customfield_10020', storyPoints: [] }

interface JiraField {
  id: string
  name?: string
  /** Where the account reads another one. */
  untranslatedName?: string
  schema?: { type?: string; custom?: string }
}

const issueFields = new Map<string, Promise<SiteFields>>()

/**
 * Read once for each connection. Where Jira doesn't tell them, the usual ones count. A failure that passes fails here,
 * too: tickets that were stored without their story points would stay so until they change.
 */
export async function ensureJiraIssueFields(site: Site): Promise<SiteFields> {
  const { id } = site.connection
  const known = issueFields.get(id)
  const reading = known ?? readIssueFields(site)
  issueFields.set(id, reading)
  try {
    return await reading
  } catch (error) {
    if (issueFields.get(id) === reading) issueFields.delete(id)
    if (failedWith(error, 400, 401, 403, 404, 500)) return USUAL_FIELDS
    // Whoever else began to read them was stopped.
    if (known && error instanceof SyncCancelled) return ensureJiraIssueFields(site)
    throw error
  }
}

async function readIssueFields(site: Site): Promise<SiteFields> {
  const fields = await jiraRequest<JiraField[]>(site, '/rest/api/3/field')
  const sprint = fields.find(({ schema }) => schema?.custom === 'com.pyxis.greenhopper.jira:gh-sprint')
  return {
    sprint: sprint?.id ?? USUAL_FIELDS.sprint,
    storyPoints: fields.filter(holdsStoryPoints).map(({ id }) => id),
  }
}

/** Team-managed projects have a type of their own for them, the others a number that goes by its name. */
function holdsStoryPoints({ name, untranslatedName, schema }: JiraField): boolean {
  return (
    schema?.custom === 'com.pyxis.greenhopper.jira:jsw-story-points' ||
    (schema?.type === 'number' && [name, untranslatedName].includes('Story Points'))
  )
}
