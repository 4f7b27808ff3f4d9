import type { Site } from '../site'
import type { SiteIssue } from '../siteData'

const earlierUpdates = new WeakMap<SiteIssue, string>()

/** Dates a change to an issue, and remembers what the search goes on believing for a while. */
export function touchIssue(site: Site, issue: SiteIssue): string {
  const now = new Date(site.now()).toISOString()
  const known = new Date(site.now() - site.settings.searchLagMs).toISOString()
  if (issue.updated <= known) earlierUpdates.set(issue, issue.updated)
  issue.updated = now
  return now
}

/**
 * The issues as the search knows them: without those made within its lag, and with the earlier time of those
 * changed within it. `present` leads back to the issue itself, which is what the search then answers with.
 */
export function searchedIssues(
  site: Site,
  sureIds: string[] = [],
): { issues: SiteIssue[]; present: (issue: SiteIssue) => SiteIssue } {
  const lag = site.settings.searchLagMs
  if (!lag) return { issues: site.issues, present: issue => issue }
  const known = new Date(site.now() - lag).toISOString()
  const originals = new Map<SiteIssue, SiteIssue>()
  const issues = site.issues.flatMap(issue => {
    if (issue.updated <= known || sureIds.includes(issue.id)) return issue
    if (issue.created > known) return []
    const earlier = { ...issue, updated: earlierUpdates.get(issue) ?? issue.created }
    originals.set(earlier, issue)
    return earlier
  })
  return { issues, present: issue => originals.get(issue) ?? issue }
}
