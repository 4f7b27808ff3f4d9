/*
 * Lists a project's merge requests from the site's data. The project is looked up and the caller's
 * access checked first; then the requests are filtered by state and time, sorted, and shaped page
 * by page into GitLab's fields.
 */
import { accessOf, needProject } from '../findProject'
import { listPage } from '../listPage'
import { forbidden } from '../refusals'
import type { Routes } from '../site'
import { userReply } from './people'

export const mergeRequestRoutes: Routes = {
  'GET /api/v4/projects/{project}/merge_requests': call => {
    const { site, caller, query } = call
    const project = needProject(call)
    if (project.switchedOff?.includes('mergeRequests')) throw forbidden('merge requests are switched off')
    // Only private projects ask for this level; in others it is enough that needProject found the
    // project.
    if (project.visibility === 'private' && accessOf(caller, project) < 20)
      throw forbidden('guests see no merge requests')
    const field = query.get('order_by') === 'updated_at' ? 'updatedAt' : 'createdAt'
    // A missing or unreadable date gives NaN, which becomes 0, so that every request since 1970
    // passes.
    const since = Date.parse(query.get('updated_after') ?? '') || 0
    const state = query.get('state') ?? 'all'
    // A request passes if the wanted state is its own or "all". Times are compared as text when
    // sorting, which needs them all in one format.
    const listed = project.mergeRequests
      .filter(request => Date.parse(request.updatedAt) >= since && [request.state, 'all'].includes(state))
      .toSorted((a, b) => a[field].localeCompare(b[field]))
    // Newest first unless "asc" is asked for. Reversing in place does no harm, as the sorted list
    // is a copy. The id joins both numbers: request 7 of project 3 gets 30007, which stays unique
    // while a project has fewer than 10,000.
    return listPage(call, query.get('sort') === 'asc' ? listed : listed.reverse(), request => ({
      id: project.id * 10_000 + request.iid,
      iid: request.iid,
      project_id: project.id,
      title: request.title,
      description: request.description ?? null,
      state: request.state,
      source_branch: request.sourceBranch,
      target_branch: request.targetBranch,
      author: authorOf(request.authorId),
      assignees: [],
      reviewers: [],
      labels: [],
      draft: request.title.startsWith('Draft:'),
      created_at: request.createdAt,
      updated_at: request.updatedAt,
      merged_at: request.mergedAt ?? null,
      sha: request.sha ?? null,
      squash_commit_sha: request.squashCommitSha ?? null,
      web_url: `${site.url}/${project.path}/-/merge_requests/${request.iid}`,
    }))

    // An author who isn't among the site's users becomes null.
    function authorOf(id: number) {
      const author = site.users.find(user => user.id === id)
      return author ? userReply(site, author) : null
    }
  },
}
