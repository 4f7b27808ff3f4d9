import type { Site } from '../../http/accessSource'
import { failedWith, SyncCancelled } from '../../http/errors'
import { jiraRequest } from './jiraRequest'

/** The fields in which a site keeps sprints and story points. Their ids differ between sites. */
export interface SiteFields {
  sprint: string
  /** Team-managed and company-managed projects have a field of their own each. */
  storyPoints: string[]
}

/** The fields of most sites. */
const USUAL_FIELDS: SiteFields = { sprint: 'customfield_10020', storyPoints: [] }

interface JiraField {
  id: string
  name?: string
  /** The English name, for accounts that read Jira in another language. */
  untranslatedName?: string
  schema?: { type?: string; custom?: string }
}

const issueFields = new Map<string, Promise<SiteFields>>()

/**
 * Reads a site's fields, once for each connection. Where Jira doesn't tell them, the usual ones count. A failure that
 * may pass fails here, too: tickets that were stored without their story points would stay so until they change.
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
    // Another sync had begun to read them, and it was stopped, which is no reason to stop this one.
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

/**
 * Whether a field holds story points. Team-managed projects have a type for them, the others a number with that name.
 */
function holdsStoryPoints({ name, untranslatedName, schema }: JiraField): boolean {
  return (
    schema?.custom === 'com.pyxis.greenhopper.jira:jsw-story-points' ||
    (schema?.type === 'number' && [name, untranslatedName].includes('Story Points'))
  )
}
