import { runGit } from './runGit'
import type { GitLabMergeRequest, GitLabUser } from './siteData'

interface Squash {
  folder: string
  author: GitLabUser
  now: number
}

/**
 * Merges a request whose branch holds all of its target, and deletes the branch. A single commit whose message would
 * stay the same is taken as it is.
 */
export async function squashMergeRequest(
  request: GitLabMergeRequest,
  { folder, author, now }: Squash,
): Promise<void> {
  const { iid, title, sourceBranch, targetBranch } = request
  const mergedAt = new Date(now).toISOString()
  const env = {
    GIT_AUTHOR_NAME: author.name,
    GIT_AUTHOR_EMAIL: author.email,
    GIT_AUTHOR_DATE: mergedAt,
    GIT_COMMITTER_NAME: author.name,
    GIT_COMMITTER_EMAIL: author.email,
    GIT_COMMITTER_DATE: mergedAt,
  }
  const git = async (...args: string[]) => (await runGit(['-C', folder, ...args], { env })).toString().trim()
  const sha = await git('rev-parse', sourceBranch)
  const messages = await git('log', '--format=%B', `${targetBranch}..${sourceBranch}`)
  const squashed =
    messages === title
      ? sha
      : await git('commit-tree', `${sha}^{tree}`, '-p', `refs/heads/${targetBranch}`, '-m', title)
  await git('update-ref', `refs/heads/${targetBranch}`, squashed)
  await git('update-ref', `refs/merge-requests/${iid}/head`, sha)
  await git('update-ref', '-d', `refs/heads/${sourceBranch}`)
  Object.assign(request, { state: 'merged', mergedAt, updatedAt: mergedAt, sha, squashCommitSha: squashed })
}
