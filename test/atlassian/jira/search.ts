/*
 * Answers JQL searches over the site's own list of issues. Each call parses its query, compiles it
 * to a test and an order, lets pickPage choose the issues, and writes them out with the wanted
 * fields. Nothing is kept between pages: the token itself carries the sort values of the last
 * issue shown. The approximate count runs the same test without paging.
 */
import { Dice } from '../dice'
import { compileJql } from '../jql/compileJql'
import { orderIssues, readPlace, writePlace } from '../jql/orderIssues'
import { parseJql } from '../jql/parseJql'
import { pickPage } from '../pickPage'
import { jiraRefusal } from '../refusal'
import type { Answer, Call, Routes } from '../site'
import type { SiteIssue } from '../siteData'
import { visibleProjects } from './findRecords'
import { issueWriter } from './issueReply'

const dice = new Dice(1)
const UNBOUNDED = 'Unbounded JQL queries are not allowed here. Please add a search restriction to your query.'

function readQuery(call: Call, jql: unknown) {
  const query = parseJql(String(jql ?? ''))
  // A query with nothing but "order by" has no condition either, so it is refused like an empty
  // one.
  if (!query.where) throw jiraRefusal(400, UNBOUNDED)
  if (!call.site.settings.jiraSoftware && query.orderBy.some(({ field }) => field === 'rank'))
    throw jiraRefusal(400, "Not able to sort using field 'rank'.")
  const found = compileJql(call, query.where)
  const visible = new Set(visibleProjects(call).map(({ key }) => key))
  const { forgets } = call.site.settings
  // The dice come last, so only issues that pass all other tests cost a roll. With `forgets` set,
  // two equal searches can differ.
  const matches = (issue: SiteIssue) =>
    visible.has(issue.projectKey) && !issue.archived && found(issue) && !(forgets && dice.roll() < forgets)
  return { matches, compare: orderIssues(query.orderBy) }
}

interface Search {
  jql?: unknown
  fields?: unknown
  maxResults?: unknown
  nextPageToken?: unknown
}

function search(call: Call, input: Search): Answer {
  const fields = Array.isArray(input.fields) ? input.fields.map(String) : []
  const onlyIds = fields.every(name => name === 'id')
  // An empty list passes `every`, so a search that names no fields answers with bare ids and may
  // ask for 5000. Adding "summary" brings the limit down to 100.
  const most = fields.every(name => name === 'id' || name === 'key') ? 5000 : 100
  const size = Math.min(Number(input.maxResults ?? 50), most)
  // Written as a negation so that NaN, from a text such as "abc", is refused too.
  if (!(size >= 0)) throw jiraRefusal(400, 'The maxResults parameter must be a number of 0 or more.')
  const { matches, compare } = readQuery(call, input.jql)
  const start = input.nextPageToken ? readPlace(String(input.nextPageToken)) : undefined
  // `total` counts only what lies beyond the token's place, so a total above the page's length
  // means that more follows. The order falls back on keys, so the strict comparison drops the last
  // issue shown but not others with equal sort values.
  const { page, total } = pickPage<SiteIssue>(call.site.issues, {
    matches: issue => matches(issue) && (!start || compare(issue, start) > 0),
    compare,
    size,
  })
  const write = issueWriter(call, fields)
  const last = page.at(-1)
  const more = total > page.length && last
  return {
    body: {
      issues: page.map(issue => (onlyIds ? { id: issue.id } : write(issue))),
      ...(more ? { nextPageToken: writePlace(last) } : {}),
      isLast: !more,
    },
  }
}

export const searchRoutes: Routes = {
  'POST /rest/api/3/search/jql': call => search(call, call.body),
  'GET /rest/api/3/search/jql': call => {
    const { fields, ...input } = Object.fromEntries(call.query)
    return search(call, { ...input, fields: fields?.split(',') })
  },
  'POST /rest/api/3/search/approximate-count': call => {
    const { matches } = readQuery(call, call.body.jql)
    return { body: { count: call.site.issues.filter(matches).length } }
  },
}
