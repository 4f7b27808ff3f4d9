import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'

/** Stands for all selected repositories in the filter. */
export const ALL_REPOS_VALUE = ''

/** The commits that pass the filters, newest first. Those that a search has found may lie outside of them. */
export function listShownCommits(
  commits: readonly GitCommit[],
  projectIds: readonly string[],
  authorNames?: ReadonlySet<string>,
): GitCommit[] {
  const projects = new Set(projectIds)
  return commits
    .filter(({ projectId, authorName }) => projects.has(projectId) && (authorNames?.has(authorName) ?? true))
    .sort(compareNewestFirst)
}

function compareNewestFirst(a: GitCommit, b: GitCommit): number {
  if (a.committedAt === b.committedAt) return 0
  return a.committedAt < b.committedAt ? 1 : -1
}

/** The commit that a search was made for: the one with that sha, or else the only one that was found. */
export function findSearchedCommit(found: readonly GitCommit[], search: string): GitCommit | undefined {
  const needle = search.trim().toLowerCase()
  const withThatSha = found.find(
    ({ sha, shortSha }) => sha.toLowerCase().startsWith(needle) || shortSha.toLowerCase() === needle,
  )
  return withThatSha ?? (found.length === 1 ? found[0] : undefined)
}
