import type { SiteData } from './siteData'

const PRIORITIES = {
  Highest: 'Höchste',
  High: 'Hoch',
  Medium: 'Mittel',
  Low: 'Niedrig',
  Lowest: 'Niedrigste',
}

/**
 * A site with the least in it: one account, west of UTC so that times taken as they come sort wrongly, one
 * project with a board and an active sprint, one space, and no issues or pages yet.
 */
export function smallSite(): SiteData {
  return {
    users: [
      {
        accountId: '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90',
        displayName: 'Robin Ferrer',
        email: 'robin@example.com',
        timeZone: 'America/New_York',
        active: true,
        apiToken: 'robin-token',
      },
    ],
    statuses: [
      { id: '10000', name: 'To Do', category: 'new' },
      { id: '10001', name: 'In Progress', category: 'indeterminate' },
      { id: '10002', name: 'Done', category: 'done' },
    ],
    priorities: Object.entries(PRIORITIES).map(([name, german], index) => ({
      id: String(index + 1),
      name,
      translations: { de_DE: german },
    })),
    projects: [
      {
        id: '10010',
        key: 'QM',
        name: 'Quartz',
        issueTypes: [
          { id: '10101', name: 'Task' },
          { id: '10102', name: 'Bug' },
          { id: '10103', name: 'Subtask', subtask: true },
        ],
        statusIds: ['10000', '10001', '10002'],
      },
    ],
    boards: [
      {
        id: 1,
        name: 'QM board',
        type: 'scrum',
        projectKeys: ['QM'],
        columns: [
          { name: 'To Do', statusIds: ['10000'] },
          { name: 'In Progress', statusIds: ['10001'] },
          { name: 'Done', statusIds: ['10002'] },
        ],
      },
    ],
    sprints: [{ id: 1, name: 'QM Sprint 1', state: 'active', boardId: 1 }],
    issues: [],
    spaces: [{ id: '65537', key: 'QM', name: 'Quartz' }],
    pages: [],
  }
}
