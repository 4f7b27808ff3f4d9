/*
 * Narrows tickets and docs to one space, lists the spaces to choose from and settles which one is
 * selected. Jira's options come from the projects, Confluence's from the docs themselves, so a
 * Confluence space without docs isn't offered. Both selections count the items per space and pass
 * the counts as weights to one shared resolver.
 */
import type { DocSummary } from '../../shared/confluence/confluence'
import type { Project } from '../../shared/jira/jiraProjects'
import type { Ticket } from '../../shared/jira/jiraTickets'

export interface SpaceOption {
  value: string
  label: string
}

export function filterByProjectId<Item extends { projectId: string }>(
  items: Item[],
  projectId: string | undefined,
): Item[] {
  // Without an id, the given array itself comes back, not a copy.
  return projectId ? items.filter(item => item.projectId === projectId) : items
}

export function filterTicketsByProject(tickets: Ticket[], projectId: string | undefined): Ticket[] {
  return filterByProjectId(tickets, projectId)
}

export function filterDocsBySpace(docs: DocSummary[], spaceId: string | undefined): DocSummary[] {
  return spaceId ? docs.filter(doc => doc.spaceId === spaceId) : docs
}

export function listJiraSpaceOptions(projects: Project[]): SpaceOption[] {
  return projects
    .toSorted((a, b) => a.key.localeCompare(b.key))
    .map(({ id, key, name }) => ({ value: id, label: `${key} · ${name}` }))
}

export function listConfluenceSpaceOptions(docs: DocSummary[]): SpaceOption[] {
  return [...new Set(docs.map(doc => doc.spaceId))]
    .sort((a, b) => a.localeCompare(b))
    .map(spaceId => ({ value: spaceId, label: spaceId }))
}

/** The preferred space while it is offered, else the heaviest one; of equals, the first. */
export function resolveSpaceSelection(
  options: SpaceOption[],
  preferredId: string | undefined,
  weight: (value: string) => number = () => 0,
): string | undefined {
  if (preferredId && options.some(({ value }) => value === preferredId)) return preferredId
  let heaviest: { value: string; weight: number } | undefined
  for (const { value } of options) {
    const own = weight(value)
    // Only a greater weight replaces the earlier option: with API 10, OPS 9 and WEB 10, API stays.
    // The first option is taken whatever its weight, so empty spaces still yield a selection, and
    // undefined is left for an empty list.
    if (!heaviest || own > heaviest.weight) heaviest = { value, weight: own }
  }
  return heaviest?.value
}

export function resolveJiraSpaceSelection(
  projects: Project[],
  tickets: Ticket[],
  preferredId: string | undefined,
): string | undefined {
  const held = countBy(tickets, ticket => ticket.projectId)
  // A project without tickets weighs 0. Tickets of a project that isn't listed are counted but
  // never looked up.
  return resolveSpaceSelection(listJiraSpaceOptions(projects), preferredId, id => held.get(id) ?? 0)
}

export function resolveConfluenceSpaceSelection(
  docs: DocSummary[],
  preferredId: string | undefined,
): string | undefined {
  const held = countBy(docs, doc => doc.spaceId)
  return resolveSpaceSelection(listConfluenceSpaceOptions(docs), preferredId, id => held.get(id) ?? 0)
}

function countBy<Item>(items: Item[], keyOf: (item: Item) => string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1)
  return counts
}
