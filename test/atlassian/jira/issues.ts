/*
 * Creates, reads and edits issues, and tells which fields and issue types a caller can choose
 * from. Input goes through readFields, which refuses a request before anything is stored, and full
 * issues are written by issueWriter. Lookups cover only the projects that the caller can see, so
 * an issue elsewhere is answered just like one that doesn't exist.
 */
import { addIssue } from '../addIssue'
import { jiraRefusal } from '../refusal'
import type { Call, Routes } from '../site'
import { type FieldValues, readFields } from './fieldInput'
import { findIssue, needIssue, projectOf, visibleProjects } from './findRecords'
import { issueWriter } from './issueReply'
import { issueTypeReply, priorityReply } from './records'
import { needCaller, recordChanges } from './writing'

/**
 * The fields that editMeta describes, with their labels. Whether a field can really be written is
 * decided by readFields, so a new entry here needs a reader there.
 */
const EDITABLE = {
  summary: 'Summary',
  description: 'Description',
  labels: 'Labels',
  priority: 'Priority',
  assignee: 'Assignee',
}

interface Chosen {
  id?: string
  key?: string
  name?: string
}

function createIssue(call: Call) {
  const { site } = call
  const reporter = needCaller(call)
  // The project and the issue type are taken out because readFields has no reader for them and
  // would refuse them as unknown fields.
  const {
    project: inProject,
    issuetype,
    ...fields
  } = (call.body.fields ?? {}) as FieldValues & Partial<Record<'project' | 'issuetype', Chosen>>
  // Either the id or the key will do. If neither is sent, nothing matches and the request is
  // refused.
  const project = visibleProjects(call).find(({ id, key }) => id === inProject?.id || key === inProject?.key)
  if (!project) throw jiraRefusal(400, { project: 'valid project is required' })
  const type = project.issueTypes.find(({ id, name }) => id === issuetype?.id || name === issuetype?.name)
  if (!type) throw jiraRefusal(400, { issuetype: 'Specify a valid issue type' })
  // readFields only checks the fields that were sent, so a missing summary has to be caught here.
  if (!fields.summary) throw jiraRefusal(400, { summary: 'You must specify a summary of the issue.' })
  // The fields are read while the argument is being built, so a refusal comes before addIssue
  // runs. Only the values are used; the changes that readFields also returns are dropped.
  const issue = addIssue(site, {
    projectKey: project.key,
    typeId: type.id,
    reporterId: reporter.accountId,
    ...readFields(call, project, fields).values,
  })
  return {
    status: 201,
    body: { id: issue.id, key: issue.key, self: `${site.url}/rest/api/3/issue/${issue.id}` },
  }
}

function editMeta(call: Call) {
  const { site } = call
  const { lockedFields = [] } = projectOf(site, needIssue(call))
  // Locked fields are left out of the answer altogether, in line with readFields, which refuses
  // them.
  const described = Object.entries(EDITABLE).filter(([field]) => !lockedFields.includes(field))
  return {
    body: {
      fields: Object.fromEntries(
        described.map(([field, name]) => [
          field,
          {
            required: field === 'summary',
            schema: { type: field === 'labels' ? 'array' : 'string', system: field },
            name,
            key: field,
            operations: field === 'labels' ? ['add', 'set', 'remove'] : ['set'],
            ...(field === 'priority'
              ? { allowedValues: site.priorities.map(({ id }) => priorityReply(call, id)) }
              : {}),
          },
        ]),
      ),
    },
  }
}

/** Answers with the issues as they are stored, also those that the search leaves out. */
function bulkFetch(call: Call) {
  const { issueIdsOrKeys, fields = ['*all'] } = call.body
  if (!Array.isArray(issueIdsOrKeys) || !issueIdsOrKeys.length || issueIdsOrKeys.length > 100)
    throw jiraRefusal(400, 'issueIdsOrKeys must hold between 1 and 100 ids or keys.')
  // Keeps a place for each id asked for, with undefined where nothing was found. For A-1 and X-9,
  // with only A-1 known, the second place is empty and X-9 ends up in issueErrors.
  const found = issueIdsOrKeys.map(id => findIssue(call, String(id)))
  // The filter also makes a copy. The sort below works in place, and on the found list itself it
  // would break the match between places and ids.
  const issues = found.filter(issue => issue !== undefined)
  return {
    body: {
      issues: issues.sort((a, b) => Number(a.id) - Number(b.id)).map(issueWriter(call, fields as string[])),
      issueErrors: issueIdsOrKeys
        .filter((_, place) => !found[place])
        .map(id => ({ id, errorMessage: 'Issue does not exist or you do not have permission to see it.' })),
    },
  }
}

export const issueRoutes: Routes = {
  'POST /rest/api/3/issue': createIssue,
  'POST /rest/api/3/issue/bulkfetch': bulkFetch,

  'GET /rest/api/3/issue/{key}': call => {
    const fields = call.query.get('fields')?.split(',') ?? ['*all']
    return { body: issueWriter(call, fields)(needIssue(call)) }
  },

  'PUT /rest/api/3/issue/{key}': call => {
    needCaller(call)
    const issue = needIssue(call)
    // The stored issue is passed in as the old state, so this must run before the new values are
    // copied onto it; otherwise both sides of each change would be alike.
    const { values, changes } = readFields(
      call,
      projectOf(call.site, issue),
      (call.body.fields ?? {}) as FieldValues,
      issue,
    )
    Object.assign(issue, values)
    recordChanges(call, issue, changes)
    return { status: 204 }
  },

  'GET /rest/api/3/issue/{key}/editmeta': editMeta,

  'GET /rest/api/3/issue/createmeta/{key}/issuetypes': call => {
    // The key must match exactly here, while needProject turns it into capitals first.
    const project = visibleProjects(call).find(
      ({ id, key }) => id === call.params.key || key === call.params.key,
    )
    if (!project) throw jiraRefusal(404, 'Project does not exist or you do not have permission to view it.')
    const issueTypes = project.issueTypes.map(({ id }) => issueTypeReply(call.site, project, id))
    // All types come at once: the query is not read, so startAt is 0 for every request.
    return { body: { startAt: 0, maxResults: 50, total: issueTypes.length, issueTypes } }
  },
}
