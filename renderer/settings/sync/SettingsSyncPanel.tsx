/*
 * Stacks the three sections of the sync tab and hands each the full set of props, from which it
 * picks those it knows.
 */
import './sync.css'
import { JiraSyncScope, type JiraSyncScopeProps } from './JiraSyncScope'
import { LinkedDocs, type LinkedDocsProps } from './LinkedDocs'
import { SyncCenter, type SyncCenterProps } from './SyncCenter'

export interface SettingsSyncPanelProps extends SyncCenterProps, JiraSyncScopeProps, LinkedDocsProps {}

export function SettingsSyncPanel(props: SettingsSyncPanelProps) {
  return (
    <>
      <SyncCenter {...props} />
      <JiraSyncScope {...props} />
      <LinkedDocs {...props} />
    </>
  )
}
