/*
 * Offers a sync interval for each service that can be refreshed in the background. The list of
 * connections decides which fields appear, while the current values and the callbacks that save
 * them come in with the interval props, one pair for each field.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { Heading } from '../../foundation/components/Heading'
import type { AutoSyncIntervals } from '../AutoSyncIntervals'
import { AutoSyncIntervalField } from './AutoSyncIntervalField'

interface AutoSyncBlockProps extends AutoSyncIntervals {
  connections: readonly ConnectionSummary[]
}

/** How often each connected provider is synced without being asked. */
export function AutoSyncBlock({ connections, ...intervals }: AutoSyncBlockProps) {
  // Only the status 'connected' counts. A provider whose connection is in 'error' loses its field
  // until it is connected again.
  const isConnected = (id: string) =>
    connections.some(({ providerId, status }) => providerId === id && status === 'connected')
  const jira = isConnected('jira')
  const gitlab = isConnected('gitlab')
  // Confluence isn't asked about, since its field depends on `jira`. Jira alone therefore gives
  // two fields, GitLab alone gives one, and a Confluence connection by itself leaves the block
  // out.
  if (!jira && !gitlab) return null
  return (
    <section className="settings-block">
      <Heading
        level={4}
        label="Background sync"
        title="Auto sync"
        note="Periodically refresh data in the background so agents and views stay fresh."
      />
      <div className="settings-fields">
        {jira && (
          <AutoSyncIntervalField
            label="Jira"
            seconds={intervals.jiraAutoSyncIntervalSeconds}
            onChange={intervals.onJiraAutoSyncChange}
          />
        )}
        {gitlab && (
          <AutoSyncIntervalField
            label="GitLab"
            seconds={intervals.gitlabAutoSyncIntervalSeconds}
            onChange={intervals.onGitLabAutoSyncChange}
          />
        )}
        {jira && (
          <AutoSyncIntervalField
            label="Confluence"
            seconds={intervals.confluenceAutoSyncIntervalSeconds}
            onChange={intervals.onConfluenceAutoSyncChange}
          />
        )}
      </div>
    </section>
  )
}
