import './railStatus.css'
import type { ConnectionSummary } from '../../../shared/connections'
import type { WorkspaceSyncStatus } from '../../../shared/sync'
import { joinClassNames } from '../../foundation/joinClassNames'
import { ConnectionsCell } from './ConnectionsCell'
import { SyncCell } from './SyncCell'

export interface RailStatusProps {
  /** For the narrow rail: signs alone, with tooltips in place of words. */
  collapsed?: boolean
  connections: readonly ConnectionSummary[]
  syncStatus?: WorkspaceSyncStatus
  syncMessage?: string
  syncing: boolean
  canSync: boolean
  onOpenSettings: (providerId: string) => void
  onSyncNow: () => void
  onCancelSync: () => void
}

/** The foot of the rail: are the workspace's services well, and how old is what they gave? */
export function RailStatus({ collapsed = false, connections, onOpenSettings, ...sync }: RailStatusProps) {
  return (
    <div className={joinClassNames('rail-status', collapsed && 'rail-status--collapsed')}>
      <ConnectionsCell collapsed={collapsed} connections={connections} onOpenSettings={onOpenSettings} />
      <SyncCell collapsed={collapsed} {...sync} />
    </div>
  )
}
