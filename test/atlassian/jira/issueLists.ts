/*
 * Lists the issues of a board or a sprint, with an older and a newer way of paging. Each route
 * pairs a list shape with a finder: the finder looks up the board or sprint and returns a test,
 * readPage applies it to the site's issues in rank order, and the list function wraps the page.
 * The finder runs before any page is read, so its refusals come first.
 */
import { documentText } from '../documents/documentText'
import { pickPage } from '../pickPage'
import { jiraRefusal } from '../refusal'
import type { Answer, Call, Routes } from '../site'
import type { SiteIssue } from '../siteData'
import { needBoard } from './boards'
import { visibleProjects } from './findRecords'
import { issueWriter } from './issueReply'

type Matches = (issue: SiteIssue) => boolean

function onBoard(call: Call): Matches {
  const { projectKeys } = needBoard(call)
  return ({ projectKey }) => projectKeys.includes(projectKey)
}

function inSprint(call: Call): Matches {
  const id = Number(call.params.id)
  // A caller who sees no project gets the same 404 as for a sprint that doesn't exist. With at
  // least one visible project the sprint is found, but issues from other projects are left out, so
  // the list may be empty.
  const visible = visibleProjects(call).map(({ key }) => key)
  if (!visible.length || !call.site.sprints.some(sprint => sprint.id === id)) {
    throw jiraRefusal(404, 'The sprint does not exist or you do not have permission to view it.')
  }
  return ({ sprintIds, projectKey }) => sprintIds.includes(id) && visible.includes(projectKey)
}

function readPage(call: Call, matches: Matches, skip: number) {
  const { query, site } = call
  // Asking for 500 gives at most 100. agileList reports this size as maxResults, even when fewer
  // issues come back.
  const size = Math.min(Number(query.get('maxResults') ?? 50), 100)
  const { page, total } = pickPage(site.issues, {
    // Archived issues never show up here, whatever the board or sprint says.
    matches: issue => !issue.archived && matches(issue),
    compare: (a, b) => a.rank - b.rank,
    skip,
    size,
  })
  const write = issueWriter(call, query.get('fields')?.split(',') ?? ['*all'])
  return { issues: page.map(issue => withMarkup(write(issue), issue)), total, size }
}

/** These lists are older than documents: their descriptions are texts in wiki markup. */
function withMarkup(reply: ReturnType<ReturnType<typeof issueWriter>>, { description }: SiteIssue): object {
  // There are no fields when only ids or keys were asked for. The writer makes a new fields object
  // for each issue, so replacing the description leaves the stored document alone.
  if (reply.fields?.description) reply.fields.description = documentText(description)
  return reply
}

/** The older lists have a total, and nothing that says which page is the last. */
function agileList(call: Call, find: (call: Call) => Matches): Answer {
  if (!call.site.settings.agileIssueLists) {
    throw jiraRefusal(
      410,
      'The requested API has been removed. Please migrate to the /rest/software/1.0 API.',
    )
  }
  const startAt = Number(call.query.get('startAt') ?? 0)
  const { issues, total, size } = readPage(call, find(call), startAt)
  return { body: { expand: 'schema,names', startAt, maxResults: size, total, issues } }
}

/** The newer lists have page tokens and say which page is the last, but they have no total. */
function softwareList(call: Call, find: (call: Call) => Matches): Answer {
  const start = Number(call.query.get('nextPageToken') ?? 0)
  const { issues, total } = readPage(call, find(call), start)
  // Counts the issues really returned: from 50, with 50 issues of 120, the next token is "100";
  // the 20 after that reach 120 and end the list.
  const end = start + issues.length
  const isLast = end >= total
  return { body: { issues, ...(isLast ? {} : { nextPageToken: String(end) }), isLast } }
}

export const issueListRoutes: Routes = {
  'GET /rest/agile/1.0/board/{id}/issue': call => agileList(call, onBoard),
  'GET /rest/agile/1.0/sprint/{id}/issue': call => agileList(call, inSprint),
  'GET /rest/software/1.0/board/{id}/issue': call => softwareList(call, onBoard),
  'GET /rest/software/1.0/sprint/{id}/issue': call => softwareList(call, inSprint),
}
