import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'

/** Stands for all selected repositories in the filter. */
export const ALL_REPOS_VALUE = ''

/** A search covers everything that is stored, so its finds pass the filters here. Newest first. */
export function listShownCommits(
  commits: readonly GitCommit[],
  projectIds: readonly string[],
  authorNames?: ReadonlySet<string>,
): GitCommit[] {
  const projects = new Set(projectIds)
  return commits
    .filter(({ projectId, authorName }) => projects.has(projectId) && (authorNames?.has(authorName) ?? true))
    .sort((a, b) => (a.committedAt < b.committedAt ? 1 : a.committedAt > b.committedAt ? -1 : 0))
}

/** The commit that a search was made for: the one of that sha, or else the only one found. */
export function findSearchedCommit(found: readonly GitCommit[], search: string): GitCommit | undefined {
  const needle = search.trim().toLowerCase()
  const named = found.find(
    ({ sha, shortSha }) => sha.toLowerCase().startsWith(needle) || shortSha.toLowerCase() === needle,
  )
  return named ?? (found.length === 1 ? found[0] : undefined)
}
