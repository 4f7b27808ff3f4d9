import { longTaskIds } from '../../../shared/sync/longTasks'
import { Banner } from '../../foundation/components/Banner'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'
import { useLongTaskProgress } from '../../foundation/components/useLongTaskProgress'
import { LinkedText } from '../../foundation/text/LinkedText'
import type { ShellProps } from '../hosts/ShellProps'
import { GitLabSyncProgressBanner } from '../sync/GitLabSyncProgressBanner'
import { SyncProgressBanner } from '../sync/SyncProgressBanner'

/** News about the whole workspace, above the view. */
export function ShellBanners({ state, actions }: ShellProps) {
  const { progress: indexing, clearProgress } = useLongTaskProgress(longTaskIds.semanticIndex)
  const { appNotice, gitlabSyncState, gitlabSyncMessage } = state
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
      {appNotice && (
        <Banner tone={appNotice.kind === 'error' ? 'bad' : 'info'} onDismiss={actions.dismissNotice}>
          <LinkedText text={appNotice.text} />
        </Banner>
      )}
      {gitlabSyncState === 'error' && gitlabSyncMessage && (
        <Banner tone="bad" onDismiss={actions.dismissGitLabFailure}>
          GitLab sync failed: {gitlabSyncMessage}
        </Banner>
      )}
    </>
  )
}
