/*
 * Shows the tickets in scope on the selected board. A requested move isn't carried out here:
 * `openBoardMove` only starts it, and `BoardMoveHost` shows the dialog that applies it.
 */
import { memo } from 'react'
import { BoardView } from '../../work/board/BoardView'
import { firstSyncStep, scopedTickets, visibleBoards } from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * Skips a draw while all props are identical, so the handlers are passed as they are and not
 * wrapped.
 */
const Board = memo(BoardView)

export function BoardHost({ state, actions }: ShellProps) {
  return (
    <Board
      tickets={scopedTickets(state)}
      selectedTicketId={state.visitedTicketId}
      boards={visibleBoards(state)}
      selectedBoardId={state.selectedBoardId}
      boardColumns={state.boardColumns}
      message={state.boardMessage}
      syncStep={firstSyncStep(state)}
      teamMembers={state.activeTeamDetail?.members}
      onSelectTicket={actions.openTicketDetail}
      onSelectBoard={actions.selectBoard}
      onRequestMove={actions.openBoardMove}
    />
  )
}
