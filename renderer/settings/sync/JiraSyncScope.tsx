/*
 * Draws one checkbox for each Jira space and a button that loads the list again. The component
 * keeps no ticks of its own: it takes them from the projects handed in, so a change shows once the
 * parent passes new ones. Loading and ticking run through the same attempt, and whichever fails
 * puts its message in the one banner above the list.
 */
import { RefreshCw } from 'lucide-react'
import type { Project } from '../../../shared/jira/jiraProjects'
import { Banner } from '../../foundation/components/Banner'
import { Checkbox } from '../../foundation/components/Checkbox'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useAttempt } from '../../foundation/useAttempt'

export interface JiraSyncScopeProps {
  jiraConnected: boolean
  projects: readonly Project[]
  /**
   * Only 'loading' changes what is drawn here. The banner doesn't depend on 'error', but on an
   * action whose promise rejects.
   */
  projectState: 'idle' | 'loading' | 'error'
  /**
   * Has to reject when loading fails, or no message appears here.
   */
  onRefreshProjects: () => Promise<void>
  /**
   * Gets the id alone, not the new tick, so the receiver has to work out which way to turn it.
   */
  onToggleProject: (projectId: string) => Promise<void>
}

export function JiraSyncScope({
  jiraConnected,
  projects,
  projectState,
  onRefreshProjects,
  onToggleProject,
}: JiraSyncScopeProps) {
  const { failure, attempt } = useAttempt()
  // Marks the button as busy and also disables it, so a second load can't be started from here
  // during the first.
  const loading = projectState === 'loading'
  // The back end lists the ticked spaces first. In that order a space would move away as soon as it is ticked.
  const byKey = projects.toSorted((a, b) => a.key.localeCompare(b.key))
  return (
    <section className="settings-block">
      <div className="settings-block__head">
        <Heading
          level={4}
          label="Jira spaces"
          title="Sync scope"
          note="Uncheck spaces to exclude them from Sync Jira. Use the sidebar selector to choose which space you are viewing."
        />
        <IconButton
          icon={RefreshCw}
          label="Refresh projects"
          busy={loading}
          disabled={!jiraConnected || loading}
          onClick={() => attempt(onRefreshProjects, 'Unable to load Jira projects.')}
        />
      </div>
      {failure && (
        <Banner tone="bad" boxed>
          {failure}
        </Banner>
      )}
      {projects.length === 0 ? (
        <EmptyState className="settings-empty">
          {jiraConnected ? 'Run Sync Jira to load projects and tasks.' : 'Connect Jira first.'}
        </EmptyState>
      ) : (
        <ul className="settings-projects qm-scroll">
          {byKey.map(({ id, key, name, selected = false }) => (
            <li key={id}>
              <Checkbox
                checked={selected}
                onChange={() => attempt(() => onToggleProject(id), 'Unable to save the sync scope.')}
              >
                <span className="cut">
                  <strong>{key}</strong> {name}
                </span>
              </Checkbox>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
