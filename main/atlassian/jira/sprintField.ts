import type { ConnectionSummary } from '../../../shared/connections'
import type { AccessSource } from '../../requests/accessSource'
import { jiraRequest } from './jiraRequest'

/** What most sites have. */
const USUAL_SPRINT_FIELD = 'customfield_10020'

interface JiraField {
  id: string
  schema?: { custom?: string }
}

const sprintFields = new Map<string, Promise<string>>()

/** The id of the field that holds an issue's sprints. It differs between sites and is read once for each. */
export async function ensureJiraSprintField(
  connection: ConnectionSummary,
  access: AccessSource,
): Promise<string> {
  const reading = sprintFields.get(connection.id) ?? readSprintField(connection, access)
  sprintFields.set(connection.id, reading)
  try {
    return await reading
  } catch {
    sprintFields.delete(connection.id)
    return USUAL_SPRINT_FIELD
  }
}

async function readSprintField(connection: ConnectionSummary, access: AccessSource): Promise<string> {
  const fields = await jiraRequest<JiraField[]>(connection, access, '/rest/api/3/field')
  const sprint = fields.find(({ schema }) => schema?.custom === 'com.pyxis.greenhopper.jira:gh-sprint')
  return sprint?.id ?? USUAL_SPRINT_FIELD
}
