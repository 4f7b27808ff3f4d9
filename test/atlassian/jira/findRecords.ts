import { jiraRefusal } from '../refusal'
import type { Call, Site } from '../site'
import type { SiteIssue, SiteProject } from '../siteData'

const places = new WeakMap<SiteIssue[], Map<string, number>>()

/** Finds an issue by key or id. The index only tells where to look, so tests may edit, add and remove issues freely. */
function lookUp(issues: SiteIssue[], keyOrId: string): SiteIssue | undefined {
  const isIt = (issue: SiteIssue | undefined) => issue?.key === keyOrId || issue?.id === keyOrId
  const known = issues[places.get(issues)?.get(keyOrId) ?? -1]
  if (isIt(known)) return known
  const index = new Map<string, number>()
  issues.forEach(({ id, key }, at) => {
    for (const name of [id, key]) index.set(name, at)
  })
  places.set(issues, index)
  return issues[index.get(keyOrId) ?? -1]
}

export function visibleProjects(call: Call): SiteProject[] {
  return listedProjects(call).filter(({ closed }) => !closed)
}

/** The projects in Jira's list. It also holds those that the caller may administer, but not look into. */
export function listedProjects({ site, caller }: Call): SiteProject[] {
  return caller ? site.projects.filter(({ hidden }) => !hidden) : []
}

export function findIssue(call: Call, keyOrId: string): SiteIssue | undefined {
  const issue = lookUp(call.site.issues, keyOrId)
  return issue && visibleProjects(call).some(({ key }) => key === issue.projectKey) ? issue : undefined
}

export function needIssue(call: Call, keyOrId = call.params.key ?? ''): SiteIssue {
  const issue = findIssue(call, keyOrId)
  if (!issue) throw jiraRefusal(404, 'Issue does not exist or you do not have permission to see it.')
  return issue
}

export function needProject(call: Call, keyOrId = call.params.key ?? ''): SiteProject {
  const wanted = keyOrId.toUpperCase()
  const project = visibleProjects(call).find(({ id, key }) => id === wanted || key === wanted)
  if (!project) throw jiraRefusal(404, `No project could be found with key '${keyOrId}'.`)
  return project
}

export function projectOf(site: Site, issue: SiteIssue): SiteProject {
  return site.projects.find(({ key }) => key === issue.projectKey)!
}
