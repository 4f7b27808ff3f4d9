import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'

/** Sorts by path, so that no repository moves when it is ticked. */
export function sortProjects(projects: readonly GitLabProject[]): GitLabProject[] {
  const order = new Intl.Collator(undefined, { numeric: true })
  return projects.toSorted((a, b) => order.compare(a.pathWithNamespace, b.pathWithNamespace))
}

export function filterProjects(projects: readonly GitLabProject[], query: string): readonly GitLabProject[] {
  const wanted = query.trim().toLowerCase()
  if (!wanted) return projects
  return projects.filter(({ pathWithNamespace, name }) =>
    `${pathWithNamespace} ${name}`.toLowerCase().includes(wanted),
  )
}

/** Ticks all that are shown, or unticks them when they all are; what the search hides stays as it is. */
export function toggleAllShown(selectedIds: readonly string[], shown: readonly GitLabProject[]): string[] {
  const shownIds = shown.map(({ id }) => id)
  return allShownSelected(selectedIds, shown)
    ? selectedIds.filter(id => !shownIds.includes(id))
    : [...new Set([...selectedIds, ...shownIds])]
}

export function allShownSelected(selectedIds: readonly string[], shown: readonly GitLabProject[]): boolean {
  const selected = new Set(selectedIds)
  return shown.length > 0 && shown.every(({ id }) => selected.has(id))
}
