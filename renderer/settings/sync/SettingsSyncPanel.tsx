import './sync.css'
import type { AutoSyncIntervals } from '../AutoSyncIntervals'
import { JiraSyncScope, type JiraSyncScopeProps } from './JiraSyncScope'
import { LinkedDocs, type LinkedDocsProps } from './LinkedDocs'
import { SyncCenter } from './SyncCenter'

export interface SettingsSyncPanelProps extends AutoSyncIntervals, JiraSyncScopeProps, LinkedDocsProps {
  workspaceId: string
}

export function SettingsSyncPanel(props: SettingsSyncPanelProps) {
  return (
    <>
      <SyncCenter {...props} />
      <JiraSyncScope {...props} />
      <LinkedDocs {...props} />
    </>
  )
}
