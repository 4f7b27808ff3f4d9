/*
 * Draws one button that starts or stops a sync, with a popup of details beside it. The cell
 * doesn't track the sync itself: a press calls back to the owner, and the `syncing` prop decides
 * what is drawn next. `useDetails` says when the popup is due, and `useSyncNews` supplies the text
 * for `SpokenNews`. In a collapsed rail the watching handlers are left off, and a tooltip
 * attribute carries the same times.
 */
import { RefreshCw, TriangleAlert } from 'lucide-react'
import { useId } from 'react'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { Spinner } from '../../foundation/components/Spinner'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { joinClassNames } from '../../foundation/joinClassNames'
import { formatRelativeFromNow, formatSyncTime, nextScheduledSync } from '../../model/syncTimes'
import { useDetails } from './useDetails'
import { useSyncNews } from './useSyncNews'

export interface SyncCellProps {
  collapsed: boolean
  /**
   * Used only to tie the spoken news to one workspace.
   */
  workspaceId?: string
  syncStatus?: WorkspaceSyncStatus
  /**
   * Stands in for the stop hint while a sync runs, follows the times as a note afterwards, and is
   * spoken when a requested sync ends.
   */
  syncMessage?: string
  syncing: boolean
  /** The last sync failed, and none has made up for it. */
  syncFailed?: boolean
  /**
   * Limits starting only: a running sync can be stopped even when this is false.
   */
  canSync: boolean
  /** Nothing was synced yet, so the button stands out. */
  firstSyncDue?: boolean
  onSyncNow: () => void
  onCancelSync: () => void
}

/** Starts a sync or stops the one that runs, and tells of the last and the next. */
export function SyncCell({
  collapsed,
  workspaceId,
  syncStatus,
  syncMessage,
  syncing,
  syncFailed,
  canSync,
  firstSyncDue,
  onSyncNow,
  onCancelSync,
}: SyncCellProps) {
  const { shown, watch } = useDetails()
  const { news, expect } = useSyncNews(workspaceId, syncing, syncMessage)
  const detailsId = useId()
  // A running sync comes first, so with `syncing` true and `canSync` false the heading is
  // "Syncing…", not "Nothing to sync".
  const heading = syncing ? 'Syncing…' : canSync ? 'Sync now' : 'Nothing to sync'
  const times = describeTimes(syncStatus)
  // An earlier failure is hidden while a new attempt runs, and shows again if `syncFailed` is
  // still set afterwards.
  const failed = syncFailed && !syncing
  const standsOut = firstSyncDue && !syncing
  const Icon = failed ? TriangleAlert : RefreshCw
  // With no status and a sync possible, this gives three lines: "Sync now", "Last synced never"
  // and "No auto-sync scheduled".
  const tooltip = syncing ? 'Syncing… — click to stop' : [heading, ...times].join('\n')
  return (
    <div className="rail-status__part" {...(!collapsed && watch)}>
      <button
        type="button"
        aria-label={syncing ? 'Stop sync' : 'Sync now'}
        aria-describedby={shown ? detailsId : undefined}
        data-tooltip={collapsed ? tooltip : undefined}
        disabled={!canSync && !syncing}
        // A button that stands out has the accent's colour, on which the tone of a failure can't be read.
        data-tone={failed && !standsOut ? 'bad' : undefined}
        className={joinClassNames('rail-status__cell', standsOut && 'rail-status__cell--due')}
        onClick={({ detail }) => {
          // `detail` is the browser's click count. A press of a key reports 0 and a single click
          // 1, so both can stop a sync.
          if (!syncing) {
            // Also clears the previous news. If that stayed while `syncing` is still false,
            // `useSyncNews` would take it for the end of this sync and report too early.
            expect()
            onSyncNow()
          }
          // The second half of the double click that started it stops nothing.
          else if (detail < 2) onCancelSync()
        }}
      >
        {syncing ? <Spinner size={14} /> : <Icon size={14} />}
        {!collapsed && (syncing ? 'Stop' : 'Sync')}
      </button>
      <SpokenNews text={news} />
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
                {syncMessage && (
                  <p className="rail-status__note" data-tone={syncFailed ? 'bad' : undefined}>
                    {syncMessage}
                  </p>
                )}
              </>
            )}
          </div>
        </div>
      )}
    </div>
  )
}

/**
 * The two lines begin differently whatever the status, so the popup can use them as React keys.
 */
function describeTimes(status: WorkspaceSyncStatus | undefined): string[] {
  const now = Date.now()
  // Both calls share one `now`. A check that is overdue comes back as `now` itself, and so lies
  // zero ahead when it is formatted.
  const next = nextScheduledSync(status, now)
  return [
    `Last synced ${formatSyncTime(status?.lastSyncedAt)}`,
    next === undefined ? 'No auto-sync scheduled' : `Next sync ${formatRelativeFromNow(next, now)}`,
  ]
}
