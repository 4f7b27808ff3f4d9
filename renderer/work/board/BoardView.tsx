/*
 * Narrows the tickets in stages: to the board that `selectBoard` settles on, then by the filters,
 * then into the columns of `buildBoardColumnViews`. The assignee choices come from the board's
 * tickets before filtering, so choosing one person doesn't take the others off the list. A drop
 * looks the dragged id up among those same unfiltered tickets and hands the ticket to
 * `onRequestMove` if its status has to change.
 */
import './board.css'
import { type DragEvent, useMemo, useRef } from 'react'
import type { Board, BoardColumn as BoardColumnRecord } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../shared/teams/teams'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { useBoardCardStagger } from '../../foundation/motion/useBoardCardStagger'
import { listBoardAssignees } from '../../model/assignees'
import { useTicketDrag } from '../../model/useTicketDrag'
import { BoardColumn } from './BoardColumn'
import { BoardPanelHeader } from './BoardPanelHeader'
import { BoardToolbar } from './BoardToolbar'
import { buildBoardColumnViews, shouldRequestColumnMove } from './model/columns'
import { getScopedBoardTickets, selectBoard } from './model/selectBoard'
import { useBoardFilters } from './useBoardFilters'

export interface BoardViewProps {
  tickets: Ticket[]
  selectedTicketId?: string
  boards: Board[]
  selectedBoardId?: string
  boardColumns: BoardColumnRecord[]
  message?: { kind: 'success' | 'error'; text: string }
  /** What a sync is doing that may bring the first tickets. */
  syncStep?: string
  teamMembers?: TeamMember[]
  onSelectTicket: (ticketId: string) => void
  onSelectBoard: (boardId: string) => void
  onRequestMove: (ticket: Ticket, targetStatusIds: string[]) => void
}

/** The tickets of one Jira board in its columns. */
export function BoardView({
  tickets,
  selectedTicketId,
  boards,
  selectedBoardId,
  boardColumns,
  message,
  syncStep,
  teamMembers,
  onSelectTicket,
  onSelectBoard,
  onRequestMove,
}: BoardViewProps) {
  const board = selectBoard(boards, selectedBoardId)
  // Filtering builds a new array, so the memo keeps its identity stable for the memos below that
  // depend on it.
  const onBoard = useMemo(() => getScopedBoardTickets(tickets, board), [tickets, board])
  const assignees = useMemo(() => listBoardAssignees(onBoard, teamMembers), [onBoard, teamMembers])
  const { filteredTickets, ...filters } = useBoardFilters(onBoard, selectedBoardId)
  const columns = useMemo(
    () =>
      buildBoardColumnViews(
        filteredTickets,
        board,
        boardColumns.filter(({ boardId }) => boardId === selectedBoardId),
      ),
    [filteredTickets, board, boardColumns, selectedBoardId],
  )
  const drag = useTicketDrag()
  /** Only asks for the move: the card stays until Jira has moved it. */
  const dropOnColumn = (event: DragEvent, statusIds: string[]) => {
    const ticketId = drag.takeDropped(event)
    // An id that isn't on the board gives undefined, which `shouldRequestColumnMove` turns down. A
    // ticket in `open` dropped on `['review']` asks for a move, on `['open', 'review']` it
    // doesn't.
    const ticket = onBoard.find(({ id }) => id === ticketId)
    if (shouldRequestColumnMove(ticket, statusIds)) onRequestMove(ticket, statusIds)
  }

  const columnsRef = useRef<HTMLDivElement>(null)
  // The last argument mirrors the early return below: without tickets the columns aren't rendered
  // and the ref has no element.
  useBoardCardStagger(columnsRef, selectedBoardId ?? 'all', onBoard.length > 0)

  // The picker gets the id of the board that is shown, which differs from `selectedBoardId` when
  // that one isn't in the list.
  const header = (
    <BoardPanelHeader
      boards={boards}
      selectedBoardId={board?.id}
      news={message?.kind === 'success' ? message.text : undefined}
      onSelectBoard={onSelectBoard}
    />
  )
  // Counts the tickets before filtering, so filters that match nothing leave the toolbar in place
  // to undo them. This return has to stay below the hooks, which React needs in the same order on
  // each render.
  if (onBoard.length === 0)
    return (
      <section className="board-view">
        <div className="bar board-toolbar">{header}</div>
        {syncStep ? (
          <EmptyState title="Syncing tasks">{syncStep}</EmptyState>
        ) : (
          <EmptyState title="No board data yet">
            Sync Jira tasks from selected projects to populate workflow columns.
          </EmptyState>
        )}
      </section>
    )
  return (
    <section className="board-view">
      <div className="bar board-toolbar">
        {header}
        <BoardToolbar assignees={assignees} {...filters} />
      </div>
      {message?.kind === 'error' && <Banner tone="bad">{message.text}</Banner>}
      <div ref={columnsRef} className="board">
        {columns.map(column => (
          <BoardColumn
            key={column.id}
            column={column}
            selectedTicketId={selectedTicketId}
            onSelectTicket={onSelectTicket}
            drag={drag}
            dropOnColumn={dropOnColumn}
          />
        ))}
      </div>
    </section>
  )
}
