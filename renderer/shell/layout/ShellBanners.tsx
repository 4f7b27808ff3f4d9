import { longTaskIds } from '../../../shared/sync/longTasks'
import { Banner } from '../../foundation/components/Banner'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'
import { useLongTaskProgress } from '../../foundation/components/useLongTaskProgress'
import type { ShellProps } from '../hosts/ShellProps'
import { firstSyncFailure } from '../state/derive'
import { GitLabSyncProgressBanner } from '../sync/GitLabSyncProgressBanner'
import { SyncProgressBanner } from '../sync/SyncProgressBanner'
import { AppNotice } from './AppNotice'

/** News about the whole workspace, above the view. */
export function ShellBanners({ state, actions }: ShellProps) {
  const { progress: indexing, clearProgress } = useLongTaskProgress(longTaskIds.semanticIndex)
  const { gitlabSyncState, gitlabSyncMessage } = state
  const jiraFailure = firstSyncFailure(state)
  return (
    <>
      {state.syncState === 'syncing' && (
        <SyncProgressBanner progress={state.syncProgress} onCancel={actions.cancelJiraSyncRun} />
      )}
      {gitlabSyncState === 'syncing' && (
        <GitLabSyncProgressBanner
          progress={state.gitlabSyncProgress}
          onCancel={actions.cancelGitLabSyncRun}
        />
      )}
      {indexing && <LongTaskProgressBanner progress={indexing} onDismiss={clearProgress} />}
      {!state.ticketDrawerOpen && <AppNotice state={state} actions={actions} />}
      {jiraFailure && <Banner tone="bad">Sync failed: {jiraFailure}</Banner>}
      {gitlabSyncState === 'error' && gitlabSyncMessage && (
        <Banner tone="bad" onDismiss={actions.dismissGitLabFailure}>
          GitLab sync failed: {gitlabSyncMessage}
        </Banner>
      )}
    </>
  )
}
