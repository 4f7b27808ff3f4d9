import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'
import type { Site } from '../../http/accessSource'
import { failedWith, tookTooLong } from '../../http/errors'
import { utcTime } from '../../http/utcTime'
import { firstLine, type GitCommitRecord, normalizeGitCommit } from '../../store/gitlab/commitRecords'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { gitCommitId } from '../../store/gitlab/recordIds'
import { gitlabRequest } from '../gitlabRequest'
import { projectPath } from './projects'

interface CommitReply {
  id: string
  short_id: string
  /** The message's first line, which GitLab cuts when it is long. */
  title?: string
  message?: string
  author_name?: string
  author_email?: string
  /** A time with the committer's offset from UTC. */
  committed_date?: string
  authored_date?: string
  parent_ids?: string[]
  web_url: string
  stats?: { additions: number; deletions: number; total: number }
}

export function mapGitLabCommit(
  connectionId: string,
  project: GitLabProjectRecord,
  commit: CommitReply,
): GitCommitRecord {
  const sha = normalizeCommitSha(commit.id)
  const message = commit.message?.trim() ?? ''
  return normalizeGitCommit({
    id: gitCommitId(connectionId, project.source.externalId, sha),
    projectId: project.id,
    sha,
    shortSha: commit.short_id,
    title: firstLine(message) || (commit.title ?? ''),
    message,
    authorName: commit.author_name ?? '',
    authorEmail: commit.author_email,
    committedAt: utcTime(commit.committed_date) ?? utcTime(commit.authored_date)!,
    authoredAt: utcTime(commit.authored_date),
    parentShas: commit.parent_ids,
    webUrl: commit.web_url,
    linesAdded: commit.stats?.additions,
    linesDeleted: commit.stats?.deletions,
    linesTotal: commit.stats?.total,
  })
}

export function normalizeCommitSha(sha: string): string {
  return sha.trim().toLowerCase()
}

interface CommitsQuery {
  perPage?: number
  page?: number
  /** Both bounds go by when a commit was made, not by when it was pushed. */
  since?: string
  until?: string
  allBranches?: boolean
  /** Where GitLab fails to count the lines of a page, its commits come without them. */
  mayLackLines?: boolean
}

/** Whether GitLab failed to count a page's lines: one commit with too many takes the whole page down. */
const failedToCount = (error: unknown) => failedWith(error, 500) || tookTooLong(error)

/** One page of a project's commits, newest first, with their line counts. */
export async function listGitLabCommits(
  site: Site,
  project: GitLabProjectRecord,
  { perPage = 50, page = 1, since, until, allBranches = false, mayLackLines = false }: CommitsQuery = {},
): Promise<GitCommitRecord[]> {
  const path = `${projectPath(project)}/repository/commits`
  const query = {
    per_page: perPage,
    page,
    since,
    until,
    ...(allBranches ? { all: 'true' } : { ref_name: project.defaultBranch }),
  }
  const mayRepeat = (error: unknown) => !mayLackLines || !failedToCount(error)
  const commits = await gitlabRequest<CommitReply[]>(
    site,
    path,
    { ...query, with_stats: 'true' },
    { mayRepeat },
  ).catch(error => {
    if (mayRepeat(error)) throw error
    return gitlabRequest<CommitReply[]>(site, path, query)
  })
  return commits.map(commit => mapGitLabCommit(site.connection.id, project, commit))
}

export async function getGitLabCommit(
  site: Site,
  project: GitLabProjectRecord,
  sha: string,
): Promise<GitCommitRecord> {
  const path = `${projectPath(project)}/repository/commits/${encodeURIComponent(normalizeCommitSha(sha))}`
  const commit = await gitlabRequest<CommitReply>(site, path, { stats: 'true' })
  return mapGitLabCommit(site.connection.id, project, commit)
}

interface DiffReply {
  old_path?: string
  new_path: string
  diff: string
  new_file?: boolean
  deleted_file?: boolean
  renamed_file?: boolean
}

/** What a commit changed in its first 100 files. GitLab gives 20 unless it is asked for more. */
export async function listGitLabCommitDiff(
  site: Site,
  project: GitLabProjectRecord,
  sha: string,
): Promise<CommitDiffFile[]> {
  const path = `${projectPath(project)}/repository/commits/${encodeURIComponent(sha)}/diff`
  const files = await gitlabRequest<DiffReply[]>(site, path, { per_page: 100 })
  return files.map(file => ({
    oldPath: file.old_path,
    newPath: file.new_path,
    diff: file.diff,
    newFile: file.new_file,
    deletedFile: file.deleted_file,
    renamedFile: file.renamed_file,
  }))
}
