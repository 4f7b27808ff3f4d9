/*
 * Tells callers who they are and whom an issue can be assigned to. The search here and the
 * assignee check in readFields share mayBeAssigned, so both follow the same rule.
 */
import { jiraRefusal } from '../refusal'
import type { Routes } from '../site'
import type { SiteProject, SiteUser } from '../siteData'
import { needIssue, projectOf } from './findRecords'
import { describeUser } from './records'

export function mayBeAssigned({ memberIds }: SiteProject, { active, accountId }: SiteUser): boolean {
  // A project without a member list is open to every active user, while an empty list lets nobody
  // in.
  return active && (memberIds?.includes(accountId) ?? true)
}

export const peopleRoutes: Routes = {
  'GET /rest/api/3/myself': ({ site, caller }) => {
    if (!caller) throw jiraRefusal(401, 'Client must be authenticated to access this resource.')
    const nobody = { size: 0, items: [] }
    return {
      body: {
        ...describeUser(site, caller),
        locale: caller.locale ?? 'en_US',
        groups: nobody,
        applicationRoles: nobody,
      },
    }
  },

  /** Jira takes a page of all people first and leaves out the wrong ones after: a short page isn't the last. */
  'GET /rest/api/3/user/assignable/search': call => {
    const { site, query } = call
    const project = projectOf(site, needIssue(call, query.get('issueKey') ?? ''))
    const startAt = Number(query.get('startAt') ?? 0)
    const wanted = (query.get('query') ?? '').toLowerCase()
    // startAt counts people before the filter: if a page of 50 came back with 3 names, the next
    // one starts at 50, not at 3.
    const people = site.users.slice(startAt, startAt + Math.min(Number(query.get('maxResults') ?? 50), 1000))
    return {
      body: people
        .filter(user => mayBeAssigned(project, user) && user.displayName.toLowerCase().includes(wanted))
        .map(user => describeUser(site, user)),
    }
  },
}
