/*
 * Pins the exact sentences that the sync messages produce for Jira, GitLab and a whole workspace.
 * The Jira cases lay a few fields over one base result, so each row shows just what changes the
 * sentence.
 */
import { expect, test } from 'vitest'
import type { GitLabSyncResult } from '../../../shared/gitlab/gitlabSync'
import type { JiraSyncResult } from '../../../shared/jira/jiraSync'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { formatGitLabSyncMessage, formatJiraSyncMessage, formatWorkspaceSyncStatus } from './syncMessages'

/**
 * Holds only the fields that the formatter reads, hence the cast. `projectsSynced` and the number
 * of selected projects differ, so a sentence that used the wrong one would fail.
 */
const jira = {
  projectsSynced: 12,
  selectedProjects: [{}, {}],
  statusesSynced: 7,
  sprintsSynced: 4,
  ticketsSynced: 1250,
  pagesSynced: 13,
} as JiraSyncResult
const confluence = { docs: [], bodiesPrefetched: 3, bodyPrefetchFailures: 0 }

// The cancelled row has a warning that must not appear, and the row with three warnings shows that
// the third is cut off.
test.each([
  [{}, 'Synced 1250 tasks, 4 sprints, and 7 statuses from 2 projects.'],
  [{ cancelled: true, warnings: ['x'] }, 'Cancelled after 1250 tasks across 13 pages.'],
  [
    { selectedProjects: [], confluenceError: 'timeout' },
    'Loaded 12 Jira projects. Confluence refresh failed: timeout',
  ],
  [
    { selectedProjects: [], confluence, warnings: ['a', 'b', 'c'] },
    'Loaded 12 Jira projects. Loaded 0 Confluence pages; 3 bodies loaded. First issues: a · b',
  ],
  [
    { selectedProjects: [], confluence: { ...confluence, bodyPrefetchFailures: 2 } },
    'Loaded 12 Jira projects. Loaded 0 Confluence pages; 3 bodies loaded, 2 failed.',
  ],
])('tells what a Jira sync did: %o', (fields, message) => {
  expect(formatJiraSyncMessage({ ...jira, ...fields })).toBe(message)
})

test('tells what a GitLab sync did', () => {
  const gitlab = { commitsSynced: 9, selectedProjects: [{}], linksCreated: 2, warnings: ['a'] }
  expect(formatGitLabSyncMessage(gitlab as unknown as GitLabSyncResult)).toBe(
    'Synced 9 commits across 1 projects; 2 Jira links. First issues: a',
  )
})

test('tells what the last sync of a workspace left out, not what an earlier one did', () => {
  // The runs stand newest first. GitLab's first run has no warnings, so "over" from its older run
  // must stay out. Jira's two warnings share the reason "no boards: lacks a scope", so only the
  // one for QM is told.
  const recentRuns = [
    { providerId: 'gitlab', summary: {} },
    {
      providerId: 'jira',
      summary: { warnings: ['QM: no boards: lacks a scope', 'OPS: no boards: lacks a scope'] },
    },
    { providerId: 'gitlab', summary: { warnings: ['over'] } },
  ]
  const providers = [{ providerId: 'gitlab' }, { providerId: 'jira' }]
  const status = { freshness: 'up_to_date', providers, recentRuns } as WorkspaceSyncStatus
  expect(formatWorkspaceSyncStatus(status)).toBe(
    'Workspace sync is up to date. First issues: QM: no boards: lacks a scope',
  )
})
