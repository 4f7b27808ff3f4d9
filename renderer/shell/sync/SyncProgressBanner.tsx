import { useState } from 'react'
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'
import { ProgressBanner } from '../../foundation/components/ProgressBanner'
import { describeScope } from './describeScope'
import { formatSyncPhaseLabel, normalizeJiraSyncProgress } from './jiraSyncProgress'

interface SyncProgressBannerProps {
  progress?: JiraSyncProgress
  onCancel: () => void
}

export function SyncProgressBanner({ progress, onCancel }: SyncProgressBannerProps) {
  const snapshot = normalizeJiraSyncProgress(progress)
  const {
    phase,
    message,
    percent = 0,
    stepIndex,
    stepTotal,
    ticketsSynced,
    ticketsTotal,
    pagesSynced,
  } = snapshot
  const synced = ticketsSynced.toLocaleString()
  // Some steps count from the start again. To whoever waits, a bar that goes back looks like lost work.
  const [reached, setReached] = useState(percent)
  if (percent > reached) setReached(percent)
  return (
    <ProgressBanner
      label="Syncing Jira & Confluence"
      message={message}
      percent={reached}
      progressLabel="Sync progress"
      onStop={onCancel}
      facts={[
        formatSyncPhaseLabel(phase),
        stepIndex !== undefined && stepTotal ? `Step ${stepIndex} of ${stepTotal}` : undefined,
        describeScope(snapshot.projectIndex, snapshot.projectTotal, snapshot.projectKey),
        // A ticket that is read twice counts twice: an estimate that was passed says nothing.
        ticketsTotal && ticketsSynced <= ticketsTotal
          ? `${synced} / ~${ticketsTotal.toLocaleString()} tasks · ${pagesSynced} pages`
          : `${synced} tasks · ${pagesSynced} pages loaded`,
      ]}
    />
  )
}
