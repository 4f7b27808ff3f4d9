/*
 * Turns the progress of a GitLab sync into the label, message, percentage and facts of the shared
 * progress banner, and hands its stop button the caller's `onCancel`.
 */
import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import { ProgressBanner } from '../../foundation/components/ProgressBanner'
import { describeScope } from './describeScope'

interface GitLabSyncProgressBannerProps {
  progress?: GitLabSyncProgress
  onCancel: () => void
}

export function GitLabSyncProgressBanner({ progress, onCancel }: GitLabSyncProgressBannerProps) {
  // Before the first report there is no progress, so the counts fall back to 0. `percent` gets no
  // default: it goes on as undefined, since rounding it would give NaN. A known 33.6 becomes 34.
  const { commitsSynced = 0, projectsSynced = 0, linksCreated = 0, percent } = progress ?? {}
  return (
    <ProgressBanner
      label="Syncing GitLab"
      message={progress?.message ?? 'Starting GitLab sync…'}
      percent={percent === undefined ? undefined : Math.round(percent)}
      progressLabel="GitLab sync progress"
      onStop={onCancel}
      facts={[
        describeScope(progress?.projectIndex, progress?.projectTotal, progress?.projectPath),
        `${commitsSynced.toLocaleString()} commits · ${projectsSynced} projects · ${linksCreated} Jira links`,
      ]}
    />
  )
}
