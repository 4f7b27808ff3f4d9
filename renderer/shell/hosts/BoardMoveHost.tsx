/*
 * Shows the dialog for moving a ticket on the board and passes the chosen transition to the
 * actions.
 */
import { BoardMoveDialog } from '../../work/board/BoardMoveDialog'
import type { ShellProps } from './ShellProps'

export function BoardMoveHost({ state, actions }: ShellProps) {
  // The ticket itself is the sign that the dialog is open; there is no separate flag.
  if (!state.boardMoveTicket) return null
  return (
    <BoardMoveDialog
      ticket={state.boardMoveTicket}
      metadata={state.boardMoveMetadata}
      moveState={state.boardMoveState}
      message={state.boardMoveMessage}
      targetStatusIds={state.boardMoveTargetStatusIds}
      onClose={actions.closeBoardMove}
      onMove={actions.applyBoardTransition}
    />
  )
}
