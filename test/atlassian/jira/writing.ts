import { jiraRefusal } from '../refusal'
import type { Call, Site } from '../site'
import type { SiteChange, SiteIssue, SiteUser } from '../siteData'

export function needCaller({ caller }: Call): SiteUser {
  if (!caller) throw jiraRefusal(401, 'Client must be authenticated to access this resource.')
  return caller
}

/** Gives an issue the time of its latest change, which is now. */
export function touchIssue(site: Site, issue: SiteIssue): string {
  issue.updated = new Date(site.now()).toISOString()
  return issue.updated
}

/** Adds an entry to an issue's history. When nothing changed, there is no entry, and the issue keeps its time. */
export function recordChanges(call: Call, issue: SiteIssue, items: SiteChange[]): void {
  const changed = items.filter(({ from, to, fromText, toText }) => from !== to || fromText !== toText)
  if (!changed.length) return
  const created = touchIssue(call.site, issue)
  issue.histories.push({
    id: call.site.newId(),
    authorId: needCaller(call).accountId,
    created,
    items: changed,
  })
}
