import { confluenceProviderSync } from '../../atlassian/confluence/confluenceProviderSync'
import { jiraProviderSync } from '../../atlassian/sync/jiraProviderSync'
import { gitlabProviderSync } from '../../gitlab/sync/gitlabProviderSync'
import type { ProviderSync } from '../../sync/ProviderSync'

/** In the order in which a workspace's providers are synced. */
export const providerSyncs: readonly ProviderSync[] = [
  jiraProviderSync,
  gitlabProviderSync,
  confluenceProviderSync,
]
