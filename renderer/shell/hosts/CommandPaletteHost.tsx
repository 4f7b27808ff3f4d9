/*
 * Opens the palette over commands, views, documents and tickets, and carries out what is chosen.
 */
import { CommandPalette } from '../palette/CommandPalette'
import { offeredCommands } from '../palette/offeredCommands'
import { activeConfluenceSpaceId, scopedDocs, scopedTickets } from '../state/derive'
import type { ShellProps } from './ShellProps'
import { offeredViews } from './screens'

/**
 * Worked out once on loading, so each draw passes the same array.
 */
const views = offeredViews.map(({ id }) => id)

export function CommandPaletteHost({ state, actions }: ShellProps) {
  if (!state.commandPaletteOpen) return null
  return (
    <CommandPalette
      actions={offeredCommands(state)}
      activeSpaceId={activeConfluenceSpaceId(state)}
      docs={scopedDocs(state)}
      documentsById={state.documentsById}
      tickets={scopedTickets(state)}
      workspaceTickets={state.tickets}
      views={views}
      onClose={actions.closeCommandPalette}
      onSearchDocs={actions.searchConfluenceDocs}
      onSelect={({ kind, run }) => {
        // The palette closes first, whatever was chosen.
        actions.closeCommandPalette()
        // These dialogs would cover what opens.
        if (kind !== 'action') {
          actions.closeSettings()
          actions.closeNewTask()
        }
        // Runs after the closing, so that a dialog opened by the choice isn't shut again at once.
        run(actions)
      }}
    />
  )
}
