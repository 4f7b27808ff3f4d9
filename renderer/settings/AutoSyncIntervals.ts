/** How many seconds lie between two background syncs, 0 for none, and how each is changed. */
export interface AutoSyncIntervals {
  jiraAutoSyncIntervalSeconds: number
  gitlabAutoSyncIntervalSeconds: number
  confluenceAutoSyncIntervalSeconds: number
  onJiraAutoSyncChange: (seconds: number) => Promise<void>
  onGitLabAutoSyncChange: (seconds: number) => Promise<void>
  onConfluenceAutoSyncChange: (seconds: number) => Promise<void>
}
