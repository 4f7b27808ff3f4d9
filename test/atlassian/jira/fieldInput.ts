/*
 * Turns the fields of a create or edit request into stored values, and into history items that
 * tell what changed. readFields hands each field to the reader for its name and gathers the
 * results in one partial issue; the first bad field throws a 400 refusal under its own name. Only
 * then are the changes worked out, by showing each field from the old issue and again with the new
 * values laid over it. Nothing here writes to the site, so the caller must store the values and
 * record the changes.
 */
import { checkDocument } from '../documents/checkDocument'
import { documentText } from '../documents/documentText'
import { jiraRefusal } from '../refusal'
import type { Call } from '../site'
import type { AdfNode, SiteChange, SiteIssue, SiteProject } from '../siteData'
import { mayBeAssigned } from './people'

export type FieldValues = Record<string, unknown>
type Values = Partial<SiteIssue>

function readSummary(value: unknown): Values {
  // Trimming comes first, so a line break at either end is dropped and only one inside the text is
  // refused below.
  const summary = String(value ?? '').trim()
  const refuse = (text: string) => jiraRefusal(400, { summary: text })
  if (!summary) throw refuse('You must specify a summary of the issue.')
  if (summary.length > 255) throw refuse('Summary must be less than 255 characters.')
  if (/[\r\n]/.test(summary)) throw refuse('The summary is invalid because it contains newline characters.')
  return { summary }
}

function readLabels(value: unknown): Values {
  if (!Array.isArray(value)) throw jiraRefusal(400, { labels: 'data was not an array' })
  for (const label of value) {
    if (typeof label !== 'string') throw jiraRefusal(400, { labels: 'string expected at index 0' })
    if (/\s/.test(label))
      throw jiraRefusal(400, { labels: `The label '${label}' contains spaces which is invalid.` })
  }
  // Duplicates go and the first of each keeps its place: b, a, b is stored as b, a.
  return { labels: [...new Set(value as string[])] }
}

function readAssignee({ site }: Call, project: SiteProject, value: unknown): Values {
  // accountId steps in only when id is undefined, so an id of null clears the assignee even if an
  // accountId is sent too.
  const { accountId, id = accountId } = (value ?? {}) as { accountId?: string; id?: string }
  if (!id) return { assigneeId: null }
  const user = site.users.find(known => known.accountId === id)
  if (!user || !mayBeAssigned(project, user)) {
    throw jiraRefusal(400, { assignee: `User '${user?.displayName ?? id}' cannot be assigned issues.` })
  }
  return { assigneeId: id }
}

function readField(call: Call, project: SiteProject, field: string, value: unknown): Values {
  if (field === 'summary') return readSummary(value)
  if (field === 'labels') return readLabels(value)
  if (field === 'assignee') return readAssignee(call, project, value)
  if (field === 'description') {
    // null clears the description and skips the document check.
    if (value !== null) checkDocument(value, 'description')
    return { description: value as AdfNode | null }
  }
  if (field === 'priority') {
    const { id, name } = (value ?? {}) as { id?: string; name?: string }
    // Either the id or the name is enough. A null priority leaves both undefined, matches nothing
    // and is refused, so a priority can't be cleared.
    const priority = call.site.priorities.find(known => known.id === id || known.name === name)
    if (!priority) throw jiraRefusal(400, { priority: 'The priority selected is invalid.' })
    return { priorityId: priority.id }
  }
  // This field's id differs by site, so it is compared with the settings. null clears the points,
  // while 0 is kept as a value.
  if (field === call.site.settings.storyPointsFieldId)
    return { storyPoints: value === null ? null : Number(value) }
  throw notOnScreen(field)
}

function notOnScreen(field: string) {
  const text = `Field '${field}' cannot be set. It is not on the appropriate screen, or unknown.`
  return jiraRefusal(400, { [field]: text })
}

/** What the history shows of a field: its id, and the text for people. */
function shown(call: Call, field: string, issue: Values): [string | null, string | null] {
  const { users, priorities } = call.site
  if (field === 'assignee') {
    const id = issue.assigneeId ?? null
    return [id, users.find(({ accountId }) => accountId === id)?.displayName ?? null]
  }
  if (field === 'priority') {
    const id = issue.priorityId ?? null
    return [id, priorities.find(known => known.id === id)?.name ?? null]
  }
  if (field === 'description') return [null, documentText(issue.description ?? null)]
  if (field === 'labels') return [null, (issue.labels ?? []).join(' ')]
  // Only null and undefined become empty text, so 0 story points show as "0".
  return [null, String((field === 'summary' ? issue.summary : issue.storyPoints) ?? '')]
}

/** Checks every field before anything is written: Jira takes all of them or none. */
export function readFields(
  call: Call,
  project: SiteProject,
  fields: FieldValues,
  issue: Values = {},
): { values: Values; changes: SiteChange[] } {
  const values: Values = {}
  for (const [field, value] of Object.entries(fields)) {
    // The lock comes before the reader: a locked field is refused whatever its value.
    if (project.lockedFields?.includes(field)) throw notOnScreen(field)
    Object.assign(values, readField(call, project, field, value))
  }
  const changes = Object.keys(fields).map(field => {
    const [from, fromText] = shown(call, field, issue)
    // Fields that were not sent keep their old values here. On creation the old issue is empty, so
    // a priority goes from null to the chosen id.
    const [to, toText] = shown(call, field, { ...issue, ...values })
    return { field, from, to, fromText, toText }
  })
  return { values, changes }
}
