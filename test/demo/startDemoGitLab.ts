/*
 * Starts a GitLab site with the demo's people as users and no projects, then plans and pushes each
 * repository's history. User ids come from gitlabIdOf, as do the merge requests' author ids, so
 * the two match.
 */
import { Dice } from '../atlassian/dice'
import type { SiteIssue } from '../atlassian/siteData'
import type { GitLabProject } from '../gitlab/siteData'
import { type GitLabSite, startGitLabSite } from '../gitlab/startGitLabSite'
import { repositories } from './code'
import { people } from './people'
import { gitlabIdOf, planCommits } from './planCommits'

/** The made-up company's code, written at the times at which its tickets were worked on. Mara's is the account. */
export async function startDemoGitLab(issues: SiteIssue[], now = Date.now()): Promise<GitLabSite> {
  const dice = new Dice(7)
  const users = people.map(({ id, name, email }) => ({
    id: gitlabIdOf(id),
    username: email.split('@')[0]!,
    name,
    email,
    ...(id === 'mara' ? { token: 'glpat-kestrel-harbour' } : {}),
  }))
  const site = await startGitLabSite({ users, projects: [] })
  // Only the pushes overlap. Planning is synchronous and draws from one shared `dice` in the order
  // of `repositories`, so a repository added in front changes the draws of those behind it.
  await Promise.all(
    repositories.map(({ id, path, name, keeper, work }) => {
      const { commits, mergeRequests } = planCommits({ work, keeper, issues, now, dice })
      const project: GitLabProject = {
        id,
        path,
        name,
        defaultBranch: 'main',
        visibility: 'private',
        mergeRequests,
        lastActivityAt: new Date(now).toISOString(),
      }
      site.projects.push(project)
      return site.push(commits, project)
    }),
  )
  return site
}
