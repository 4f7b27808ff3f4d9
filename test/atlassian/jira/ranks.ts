/*
 * Moves issues to just before or just after another one. The route checks the request and finds
 * all the issues first, so a refusal leaves every rank as it was.
 */
import { jiraRefusal } from '../refusal'
import type { Routes } from '../site'
import type { SiteIssue } from '../siteData'
import { needIssue } from './findRecords'
import { needCaller } from './writing'

/** Ranks lie between those of their neighbours; once there is no room left, all are spread out anew. */
function rankNextTo(issues: SiteIssue[], moved: SiteIssue[], neighbour: SiteIssue, before: boolean): void {
  // The moved issues are taken out first, so that the gap is measured between issues that stay
  // where they are.
  const order = issues.filter(issue => !moved.includes(issue)).sort((a, b) => a.rank - b.rank)
  const at = order.indexOf(neighbour) + (before ? 0 : 1)
  // At either end a gap of 2 is made up. Before a first issue of rank 1, low is -1 and one moved
  // issue gets 0; after a last one of rank 5, high is 7 and it gets 6.
  const low = order[at - 1]?.rank ?? (order[at]?.rank ?? 0) - 2
  const high = order[at]?.rank ?? low + 2
  const step = (high - low) / (moved.length + 1)
  // Two issues between ranks 1 and 2 get about 1.33 and 1.67, in the order they were given.
  // Neighbours of equal rank leave a step of 0 and lead to the renumbering below.
  if (step > 1e-6) {
    moved.forEach((issue, index) => {
      issue.rank = low + step * (index + 1)
    })
    return
  }
  order.splice(at, 0, ...moved)
  order.forEach((issue, index) => {
    issue.rank = index + 1
  })
}

export const rankRoutes: Routes = {
  'PUT /rest/agile/1.0/issue/rank': call => {
    needCaller(call)
    const { issues: keys, rankBeforeIssue, rankAfterIssue } = call.body
    const neighbour = rankBeforeIssue ?? rankAfterIssue
    if (!Array.isArray(keys) || !keys.length || keys.length > 50) {
      throw jiraRefusal(400, 'Between 1 and 50 issues must be given.')
    }
    if (!neighbour || (rankBeforeIssue && rankAfterIssue)) {
      throw jiraRefusal(400, 'Either rankBeforeIssue or rankAfterIssue must be given, and not both.')
    }
    const moved = keys.map(key => needIssue(call, String(key)))
    const next = needIssue(call, String(neighbour))
    if (moved.includes(next)) throw jiraRefusal(400, 'An issue cannot be ranked against itself.')
    rankNextTo(call.site.issues, moved, next, !!rankBeforeIssue)
    return { status: 204 }
  },
}
