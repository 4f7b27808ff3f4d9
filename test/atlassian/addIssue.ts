/*
 * Completes a partial issue and appends it to the site's list. The given values are spread over
 * the defaults last, so they win, even over the key that was worked out here. The object returned
 * is the one in the list, so a later change to it changes the site.
 */
import type { Site } from './site'
import type { SiteIssue } from './siteData'

/**
 * Counts on from the highest number and not from the number of issues: with only ATLAS-1 and
 * ATLAS-7 the next is 8. A project without issues starts at 1.
 */
function nextNumber(issues: SiteIssue[], projectKey: string): number {
  let highest = 0
  for (const { key } of issues) {
    const at = key.lastIndexOf('-')
    if (key.slice(0, at) === projectKey) highest = Math.max(highest, Number(key.slice(at + 1)))
  }
  return highest + 1
}

/** Puts an issue on the site. Whatever isn't given is what a new issue has. */
export function addIssue(site: Site, values: Partial<SiteIssue>): SiteIssue {
  const project = site.projects.find(({ key }) => key === values.projectKey) ?? site.projects[0]
  if (!project) throw new Error('An issue needs a project on the site.')
  const created = values.created ?? new Date(site.now()).toISOString()
  const key = `${project.key}-${nextNumber(site.issues, project.key)}`
  const issue: SiteIssue = {
    id: site.newId(),
    key,
    projectKey: project.key,
    typeId: project.issueTypes[0]?.id ?? '',
    summary: `Summary of ${values.key ?? key}`,
    description: null,
    statusId: project.statusIds[0] ?? '',
    priorityId: site.priorities.find(({ name }) => name === 'Medium')?.id ?? null,
    assigneeId: null,
    reporterId: site.users[0]?.accountId ?? null,
    labels: [],
    sprintIds: [],
    storyPoints: null,
    rank: site.issues.reduce((last, { rank }) => Math.max(last, rank), 0) + 1,
    created,
    updated: created,
    comments: [],
    histories: [],
    ...values,
  }
  site.issues.push(issue)
  return issue
}
