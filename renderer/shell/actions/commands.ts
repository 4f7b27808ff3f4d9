/*
 * Carries out what was chosen in the command palette. The palette is closed first; then the kind
 * of the result decides, and for a command its id. Nearly all the work is passed on to the actions
 * of other groups.
 */
import type { CommandResult } from '../palette/commandResults'
import type { AppStore } from '../state/appStore'
import type { requestActions } from './crossView'
import type { docActions } from './docs'
import type { layoutActions } from './layout'
import type { syncActions } from './sync'
import type { ticketActions } from './tickets'

type Operations = ReturnType<typeof docActions> &
  ReturnType<typeof layoutActions> &
  ReturnType<typeof requestActions> &
  ReturnType<typeof syncActions> &
  ReturnType<typeof ticketActions>

/** What a result of the command palette does when it is chosen. */
export const commandActions = ({ bridge }: AppStore, operations: Operations) => ({
  applyCommandResult(result: CommandResult) {
    operations.closeCommandPalette()
    switch (result.kind) {
      case 'ask':
        return operations.askAgent({ prompt: result.question, send: true })
      case 'view':
        return operations.showView(result.id)
      case 'ticket':
        return operations.openTicketDetail(result.id)
      case 'doc':
        return operations.openRelatedDoc(result.id)
    }
    // The other kinds have returned above, so only commands get here, and their id can be read as
    // a command's.
    switch (result.id) {
      case 'sync-jira':
        return void operations.runJiraSync()
      case 'sync-gitlab':
        return void operations.syncGitLab()
      case 'build-semantic-index':
        // The long task's banner tells how it goes, failures included.
        return void bridge.backfillEmbeddings().catch(() => {})
      // Takes every id without a case of its own, so a new command refreshes the documents until
      // it gets one.
      default:
        return void operations.refreshDocs()
    }
  },
})
