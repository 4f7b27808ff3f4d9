/*
 * Stacks the messages about the whole workspace above the view: running syncs with a way to cancel
 * them, indexing, the notice of the shell and failed syncs. Each appears by its own condition, so
 * several can show at once.
 */
import { longTaskIds } from '../../../shared/sync/longTasks'
import { Banner } from '../../foundation/components/Banner'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'
import { News } from '../../foundation/components/News'
import { useLongTaskProgress } from '../../foundation/components/useLongTaskProgress'
import { useIsTold } from '../../foundation/useIsTold'
import { firstSyncFailure } from '../state/derive'
import { GitLabSyncProgressBanner } from '../sync/GitLabSyncProgressBanner'
import { SyncProgressBanner } from '../sync/SyncProgressBanner'
import { AppNotice, type AppNoticeProps } from './AppNotice'

/** News about the whole workspace, above the view. */
export function ShellBanners(props: AppNoticeProps) {
  const { state, actions } = props
  // Progress of the indexing comes from this hook and not from the app state, so it is also
  // dismissed through the hook.
  const { progress: indexing, clearProgress } = useLongTaskProgress(longTaskIds.semanticIndex)
  // This failure gets no onDismiss below. Its banner goes when the state no longer yields a
  // failure.
  const jiraFailure = firstSyncFailure(state)
  // The message counts only in the error state, so one left in the state during a later sync isn't
  // shown as a failure.
  const gitlabFailure = state.gitlabSyncState === 'error' ? state.gitlabSyncMessage : undefined
  return (
    <>
      {state.syncState === 'syncing' && (
        <SyncProgressBanner progress={state.syncProgress} onCancel={actions.cancelJiraSyncRun} />
      )}
      {state.gitlabSyncState === 'syncing' && (
        <GitLabSyncProgressBanner
          progress={state.gitlabSyncProgress}
          onCancel={actions.cancelGitLabSyncRun}
        />
      )}
      {indexing && <LongTaskProgressBanner progress={indexing} onDismiss={clearProgress} />}
      {!state.ticketDrawerOpen && <AppNotice {...props} />}
      <SyncFailure text={jiraFailure && `Sync failed: ${jiraFailure}`} />
      <SyncFailure
        text={gitlabFailure && `GitLab sync failed: ${gitlabFailure}`}
        onDismiss={actions.dismissGitLabFailure}
      />
    </>
  )
}

/**
 * News is drawn even without a text, and only the banner in it comes and goes. Jira and GitLab
 * each have their own instance, so news of one doesn't affect whether the other was told.
 */
function SyncFailure({ text, onDismiss }: { text: string | undefined; onDismiss?: () => void }) {
  const isTold = useIsTold(text)
  return (
    <News isTold={isTold}>
      {text && (
        <Banner inNews tone="bad" onDismiss={onDismiss}>
          {text}
        </Banner>
      )}
    </News>
  )
}
