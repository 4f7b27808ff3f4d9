/*
 * Moves a ticket to another Jira status through a dialog whose state lies in the store. Opening it
 * selects the ticket and loads the possible transitions, applying sends the chosen one, and
 * closing resets the fields. The ticket object in the store stands for the move: an answer that
 * comes late is dropped once another ticket, or none, has taken its place.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { addToSelectedBoard } from '../state/addToSelectedBoard'
import type { AppState } from '../state/appState'
import type { AppChange, AppStore } from '../state/appStore'
import { updateTicket } from '../state/updateTicket'
import { reportFailure } from './notices'

/**
 * The undefined values are needed: spread into a change, they overwrite what an earlier move left
 * behind.
 */
const closed = {
  boardMoveTicket: undefined,
  boardMoveMetadata: undefined,
  boardMoveTargetStatusIds: undefined,
  boardMoveMessage: undefined,
  boardMoveState: 'idle',
} satisfies Partial<AppState>

export const boardMoveActions = (store: AppStore) => {
  const { get, set, forThisWorkspace, bridge } = store

  /** Takes changes only while this ticket is being moved: its transitions must never be offered for another. */
  function forThisMove(ticket: Ticket) {
    // Taken before the request starts, so that a switch of workspace during it can be noticed.
    const settle = forThisWorkspace()
    return (change: AppChange) => {
      // Compares the object itself, so a reloaded copy with the same id doesn't count as this
      // move.
      if (get().boardMoveTicket === ticket) settle(change)
    }
  }

  return {
    async openBoardMove(ticket: Ticket, targetStatusIds?: string[]) {
      set({
        ...closed,
        selectedTicketId: ticket.id,
        visitedTicketId: ticket.id,
        boardMoveTicket: ticket,
        boardMoveTargetStatusIds: targetStatusIds,
        boardMoveState: 'loading',
      })
      const settle = forThisMove(ticket)
      try {
        const boardMoveMetadata = await bridge.getJiraEditMetadata(ticket.id)
        settle({ boardMoveMetadata, boardMoveState: 'idle' })
      } catch (error) {
        const boardMoveMessage = failureText(error, 'Unable to load Jira transitions.')
        settle({ boardMoveMessage, boardMoveState: 'error' })
      }
    },

    async applyBoardTransition(transitionId: string) {
      const ticket = get().boardMoveTicket
      if (!ticket) return
      const settle = forThisMove(ticket)
      set({ boardMoveState: 'saving', boardMoveMessage: undefined })
      try {
        await reportFailure(
          store,
          {
            loss: `${ticket.key} was not moved.`,
            // While the dialog still holds this ticket, the failure can be read there.
            isInSight: () => get().boardMoveTicket === ticket,
          },
          updateTicket(store, { ticketId: ticket.id, patch: { transitionId } }),
        )
        // Computed from the state at the time of the answer, because the boards may have changed
        // during the request.
        settle(state => ({
          ...closed,
          boards: addToSelectedBoard(state, ticket),
          boardMessage: { kind: 'success', text: `${ticket.key} moved in Jira.` },
        }))
      } catch (error) {
        const text = failureText(error, 'Unable to move Jira task.')
        settle({ boardMoveState: 'error', boardMoveMessage: text, boardMessage: { kind: 'error', text } })
      }
    },

    /** A failure goes from the board as well: it was read in the dialog, and may be over soon. */
    closeBoardMove() {
      const { boardMoveState, boardMessage } = get()
      // Closing would clear the ticket, and the answer to the save would then be dropped, whether
      // it went well or not.
      if (boardMoveState === 'saving') return
      set({ ...closed, boardMessage: boardMessage?.kind === 'error' ? undefined : boardMessage })
    },
  }
}
