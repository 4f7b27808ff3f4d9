import { RefreshCw } from 'lucide-react'
import { useId } from 'react'
import type { WorkspaceSyncStatus } from '../../../shared/sync'
import { Spinner } from '../../foundation/components/Spinner'
import { formatRelativeFromNow, formatSyncTime, latestSync, nextScheduledSync } from './syncTimes'
import { useDetails } from './useDetails'

interface SyncCellProps {
  collapsed: boolean
  syncStatus?: WorkspaceSyncStatus
  syncMessage?: string
  syncing: boolean
  canSync: boolean
  onSyncNow: () => void
  onCancelSync: () => void
}

/** Starts a sync or stops the one that runs, and tells of the last and the next. */
export function SyncCell({
  collapsed,
  syncStatus,
  syncMessage,
  syncing,
  canSync,
  onSyncNow,
  onCancelSync,
}: SyncCellProps) {
  const { shown, watch } = useDetails()
  const detailsId = useId()
  const heading = syncing ? 'Syncing…' : canSync ? 'Sync now' : 'Nothing to sync'
  const times = describeTimes(syncStatus)
  const tooltip = syncing ? 'Syncing… — click to stop' : [heading, ...times].join('\n')
  return (
    <div className="rail-status__part" {...(!collapsed && watch)}>
      <button
        type="button"
        aria-label={syncing ? 'Stop sync' : 'Sync now'}
        aria-describedby={shown ? detailsId : undefined}
        data-tooltip={collapsed ? tooltip : undefined}
        disabled={!canSync && !syncing}
        className="rail-status__cell"
        onClick={syncing ? onCancelSync : onSyncNow}
      >
        {syncing ? <Spinner size={14} /> : <RefreshCw size={14} />}
        {!collapsed && (syncing ? 'Stop' : 'Sync')}
      </button>
      {shown && (
        <div id={detailsId} role="tooltip" className="rail-status__details">
          <div className="qm-popover">
            <p className="qm-menu-title">{heading}</p>
            {syncing ? (
              <p className="rail-status__line">{syncMessage ?? 'Click to stop the current sync.'}</p>
            ) : (
              <>
                {times.map(line => (
                  <p key={line} className="rail-status__line">
                    {line}
                  </p>
                ))}
                {syncMessage && <p className="rail-status__note">{syncMessage}</p>}
              </>
            )}
          </div>
        </div>
      )}
    </div>
  )
}

function describeTimes(status: WorkspaceSyncStatus | undefined): string[] {
  const now = Date.now()
  const next = nextScheduledSync(status, now)
  return [
    `Last synced ${formatSyncTime(status && latestSync(status))}`,
    next === undefined ? 'No auto-sync scheduled' : `Next sync ${formatRelativeFromNow(next, now)}`,
  ]
}
