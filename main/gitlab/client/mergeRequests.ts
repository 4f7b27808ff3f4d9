/*
 * Reads a page of a project's merge requests from GitLab and turns each reply into the record that
 * the store uses. Missing fields get a substitute or stay undefined, times go through the shared
 * UTC conversion, and unknown states are mapped to a known one.
 */
import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import type { MergeRequestRecord } from '../../store/gitlab/mergeRequests'
import { mergeRequestId } from '../../store/gitlab/recordIds'
import { gitlabRequest } from '../gitlabRequest'
import { projectPath } from './projects'

interface MergeRequestReply {
  /**
   * Counts within one project, so the record's id is built from the connection and the project as
   * well.
   */
  iid: number
  title?: string
  description?: string | null
  state?: string
  source_branch?: string
  target_branch?: string
  author?: { name?: string; username?: string } | null
  merged_at?: string | null
  sha?: string | null
  squash_commit_sha?: string | null
  created_at?: string
  updated_at?: string
  web_url?: string
}

interface MergeRequestsQuery {
  perPage?: number
  page?: number
  updatedAfter?: string
}

/** One page of a project's merge requests, the most recently updated first. */
export async function listGitLabMergeRequests(
  site: Site,
  project: GitLabProjectRecord,
  { perPage = 50, page = 1, updatedAfter }: MergeRequestsQuery = {},
): Promise<MergeRequestRecord[]> {
  // A merge request updated between two page reads moves to the front and pushes others back, so
  // the next page may repeat some.
  const replies = await gitlabRequest<MergeRequestReply[]>(site, `${projectPath(project)}/merge_requests`, {
    per_page: perPage,
    page,
    order_by: 'updated_at',
    sort: 'desc',
    updated_after: updatedAfter,
  })
  // Taken once, so that the records of a page that lack a time share the same one.
  const now = new Date().toISOString()
  // An empty title is replaced too, so number 3 becomes "!3". The other substitutes step in just
  // for null or undefined.
  return replies.map(reply => ({
    id: mergeRequestId(site.connection.id, project.source.externalId, reply.iid),
    projectId: project.id,
    iid: reply.iid,
    title: reply.title || `!${reply.iid}`,
    description: reply.description ?? '',
    state: normalizeMergeRequestState(reply.state),
    sourceBranch: reply.source_branch ?? '',
    targetBranch: reply.target_branch ?? '',
    authorName: reply.author?.name,
    authorUsername: reply.author?.username,
    mergedAt: utcTime(reply.merged_at),
    sha: reply.sha ?? undefined,
    squashCommitSha: reply.squash_commit_sha ?? undefined,
    createdAt: utcTime(reply.created_at) ?? now,
    updatedAt: utcTime(reply.updated_at) ?? now,
    webUrl: reply.web_url ?? `${project.webUrl}/-/merge_requests/${reply.iid}`,
  }))
}

const KNOWN_STATES = ['opened', 'merged', 'closed', 'locked'] as const

/**
 * Anything unknown or absent counts as open: "merging" becomes "opened".
 */
function normalizeMergeRequestState(state: string | undefined): MergeRequestRecord['state'] {
  return KNOWN_STATES.find(known => known === state) ?? 'opened'
}
