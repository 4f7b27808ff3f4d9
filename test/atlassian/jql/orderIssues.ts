import { jiraRefusal } from '../refusal'
import type { SiteIssue } from '../siteData'
import type { Jql } from './parseJql'

/** As much of an issue as an order looks at, so that a page token can name the place where a page ended. */
export type Place = Pick<
  SiteIssue,
  | 'id'
  | 'key'
  | 'projectKey'
  | 'created'
  | 'updated'
  | 'rank'
  | 'summary'
  | 'priorityId'
  | 'statusId'
  | 'assigneeId'
>
type Compare = (a: Place, b: Place) => number

const texts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

/** Keys by project and number, without reading the numbers: the shorter of two is the lower. */
const keys: Compare = (a, b) =>
  texts(a.projectKey, b.projectKey) || a.key.length - b.key.length || texts(a.key, b.key)

const ORDERS: Record<string, Compare> = {
  key: keys,
  issuekey: keys,
  id: (a, b) => Number(a.id) - Number(b.id),
  created: (a, b) => texts(a.created, b.created),
  updated: (a, b) => texts(a.updated, b.updated),
  rank: (a, b) => a.rank - b.rank,
  summary: (a, b) => texts(a.summary, b.summary),
  // The lowest id is the highest priority, and "DESC" lists that first.
  priority: (a, b) => Number(b.priorityId ?? 99) - Number(a.priorityId ?? 99),
  status: (a, b) => texts(a.statusId, b.statusId),
  assignee: (a, b) => texts(a.assigneeId ?? '~', b.assigneeId ?? '~'),
}

export function orderIssues(orderBy: Jql['orderBy']): Compare {
  const orders = orderBy.map(({ field, descending }) => {
    const compare = ORDERS[field]
    if (!compare) throw jiraRefusal(400, `Not able to sort using field '${field}'.`)
    return descending ? (a: Place, b: Place) => compare(b, a) : compare
  })
  if (!orders.length) orders.push((a, b) => texts(b.created, a.created))
  return (a, b) => {
    for (const compare of orders) {
      const found = compare(a, b)
      if (found) return found
    }
    return keys(b, a)
  }
}

export function writePlace(issue: Place): string {
  const { id, key, projectKey, created, updated, rank, summary, priorityId, statusId, assigneeId } = issue
  const place: Place = {
    id,
    key,
    projectKey,
    created,
    updated,
    rank,
    summary,
    priorityId,
    statusId,
    assigneeId,
  }
  return Buffer.from(JSON.stringify(place)).toString('base64url')
}

export function readPlace(token: string): Place {
  try {
    return JSON.parse(Buffer.from(token, 'base64url').toString()) as Place
  } catch {
    throw jiraRefusal(400, 'The provided next page token is invalid or expired.')
  }
}
