import { runConfluenceAutoSync } from './runConfluenceAutoSync'
import { runJiraAutoSync } from './runJiraAutoSync'

/** In the order in which a workspace's providers are synced. */
export const providerSyncs = [
  { providerId: 'jira', run: runJiraAutoSync },
  { providerId: 'confluence', run: runConfluenceAutoSync },
] as const
