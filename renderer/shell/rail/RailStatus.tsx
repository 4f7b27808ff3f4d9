import './railStatus.css'
import { joinClassNames } from '../../foundation/joinClassNames'
import type { ShownConnection } from '../../model/ShownConnection'
import { ConnectionsCell } from './ConnectionsCell'
import { SyncCell, type SyncCellProps } from './SyncCell'

export interface RailStatusProps extends Omit<SyncCellProps, 'collapsed'> {
  /** The rail is narrow: it has room for signs only, with tooltips in place of words. */
  collapsed?: boolean
  connections: readonly ShownConnection[]
  signedInToCloud: boolean
  onOpenSettings: (providerId: string) => void
}

/** The foot of the rail: are the workspace's services well, and how old is what they gave? */
export function RailStatus({
  collapsed = false,
  connections,
  signedInToCloud,
  onOpenSettings,
  ...sync
}: RailStatusProps) {
  return (
    <div className={joinClassNames('rail-status', collapsed && 'rail-status--collapsed')}>
      <ConnectionsCell
        collapsed={collapsed}
        connections={connections}
        signedInToCloud={signedInToCloud}
        onOpenSettings={onOpenSettings}
      />
      <SyncCell collapsed={collapsed} {...sync} />
    </div>
  )
}
