import type { ConnectionSummary } from '../../../shared/connections/connections'

/** What every wizard takes from the screen that shows it. */
export interface ConnectionWizardProps {
  workspaceName?: string
  signedInToCloud: boolean
  /**
   * The connection that is to get a new token. If it came with a workspace file, its address may be a stranger's. So
   * the cursor begins at the address, unless the connection was synced here before.
   */
  renewed?: ConnectionSummary
  onCancel: () => void
  onConnected: (connection: ConnectionSummary) => void
  onDone: () => void
  /** Over the whole page, or in place of the settings' tabs. */
  variant?: 'modal' | 'inline'
  doneLabel?: string
}
