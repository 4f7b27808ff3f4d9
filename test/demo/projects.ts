/*
 * Defines the statuses, projects and boards of the demo's Jira. Projects refer to statuses by id,
 * and boards are built from projects, one column for each status, so the order of `statusIds` is
 * the order of the columns.
 */
import type { SiteBoard, SiteProject, SiteStatus } from '../atlassian/siteData'

/**
 * Look these up by id where the project matters, as 'To Do', 'In Progress' and 'Done' each occur
 * twice. planCommits compares names: 'Done' and 'Testing' end the work on a ticket, so renaming
 * them changes the commit history.
 */
export const statuses: SiteStatus[] = [
  { id: '10000', name: 'To Do', category: 'new' },
  { id: '3', name: 'In Progress', category: 'indeterminate' },
  { id: '10001', name: 'In Review', category: 'indeterminate' },
  { id: '10002', name: 'Done', category: 'done' },
  { id: '10010', name: 'Backlog', category: 'new' },
  { id: '10011', name: 'Ready', category: 'new' },
  { id: '10012', name: 'Testing', category: 'indeterminate' },
  // Team-managed projects have statuses of their own, whatever they are called.
  { id: '10021', name: 'To Do', category: 'new' },
  { id: '10022', name: 'In Progress', category: 'indeterminate' },
  { id: '10023', name: 'Done', category: 'done' },
  { id: '10031', name: 'Waiting for support', category: 'new' },
  { id: '10032', name: 'Waiting for customer', category: 'indeterminate' },
  { id: '10033', name: 'Resolved', category: 'done' },
]

/**
 * Counts ids up from `first`: 10_201 makes Story '10201' and Subtask '10204'. PAS and QUAY pass
 * the same number and share their types.
 */
const issueTypes = (first: number) =>
  ['Story', 'Task', 'Bug', 'Subtask'].map((name, index) => ({
    id: String(first + index),
    name,
    subtask: name === 'Subtask',
  }))

export const projects: SiteProject[] = [
  {
    id: '10100',
    key: 'PAS',
    name: 'Passage',
    issueTypes: issueTypes(10_201),
    statusIds: ['10000', '3', '10001', '10002'],
  },
  {
    id: '10101',
    key: 'QUAY',
    name: 'Quay',
    issueTypes: issueTypes(10_201),
    statusIds: ['10010', '10011', '3', '10012', '10002'],
  },
  {
    id: '10102',
    key: 'TIDE',
    name: 'Tide',
    teamManaged: true,
    issueTypes: issueTypes(10_301),
    statusIds: ['10021', '10022', '10023'],
  },
  {
    id: '10103',
    key: 'HELP',
    name: 'Harbour Help',
    typeKey: 'service_desk',
    issueTypes: issueTypes(10_401),
    statusIds: ['10031', '3', '10032', '10033'],
  },
]

/**
 * An id that `statuses` lacks throws here while the module loads.
 */
const column = (id: string) => ({ name: statuses.find(status => status.id === id)!.name, statusIds: [id] })
const board = (id: number, type: SiteBoard['type'], { key, name, statusIds }: SiteProject): SiteBoard => ({
  id,
  name: `${name} board`,
  type,
  projectKeys: [key],
  columns: statusIds.map(column),
})

/**
 * Picks projects by position, so reordering them gives boards to the wrong ones. HELP has none.
 */
export const boards: SiteBoard[] = [
  board(11, 'scrum', projects[0]!),
  board(12, 'kanban', projects[1]!),
  board(13, 'simple', projects[2]!),
]
