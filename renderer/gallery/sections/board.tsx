/*
 * Shows the board and lets a card be moved without a back end. A requested move opens the dialog
 * with the target column's statuses; the chosen transition then goes to applyMove, which changes
 * the ticket in local state, sets the message and closes the dialog.
 */
import { useState } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { BoardMoveDialog } from '../../work/board/BoardMoveDialog'
import { BoardView, type BoardViewProps } from '../../work/board/BoardView'
import { sampleBoards, sampleTransitions } from '../sampleWork'
import { ViewStage } from '../ViewStage'

export const title = 'Board'
export const order = 200

export function Section() {
  // Board copies its tickets into state, and useState reads them only on the first render. Without
  // the key, another number of tickets would not reach the board.
  return <ViewStage>{tickets => <Board key={tickets.length} tickets={tickets} />}</ViewStage>
}

/** Stands in for the shell: it moves a card at once, where Jira would be asked first. */
function Board({ tickets: initial }: { tickets: Ticket[] }) {
  const [tickets, setTickets] = useState(initial)
  const [selectedTicketId, setSelectedTicketId] = useState(initial[0]?.id)
  const [selectedBoardId, setSelectedBoardId] = useState('delivery')
  const [message, setMessage] = useState<BoardViewProps['message']>()
  // Undefined means that no move is asked for and the dialog is closed.
  const [move, setMove] = useState<{ ticket: Ticket; targetStatusIds: string[] }>()

  const applyMove = ({ id, key }: Ticket, transitionId: string) => {
    // The dialog is offered these same transitions, so the id is found. Any other id would throw
    // here, before the state is touched.
    const status = sampleTransitions.find(transition => transition.id === transitionId)!.to
    // Replaces the one matching ticket with a copy and leaves the others as they are. A new array
    // is needed for React to notice the change.
    setTickets(tickets.map(ticket => (ticket.id === id ? { ...ticket, status } : ticket)))
    setMessage({ kind: 'success', text: `${key} moved in Jira.` })
    setMove(undefined)
  }
  return (
    <>
      <BoardView
        tickets={tickets}
        selectedTicketId={selectedTicketId}
        boards={sampleBoards}
        selectedBoardId={selectedBoardId}
        boardColumns={[]}
        message={message}
        onSelectTicket={setSelectedTicketId}
        onSelectBoard={setSelectedBoardId}
        onRequestMove={(ticket, targetStatusIds) => setMove({ ticket, targetStatusIds })}
      />
      {move && (
        <BoardMoveDialog
          ticket={move.ticket}
          metadata={{
            ticketId: move.ticket.id,
            editableFields: { title: true, description: true, labels: true, priority: true, assignee: true },
            priorityOptions: [],
            assigneeOptions: [],
            transitionOptions: sampleTransitions,
          }}
          moveState="idle"
          targetStatusIds={move.targetStatusIds}
          onClose={() => setMove(undefined)}
          onMove={transitionId => applyMove(move.ticket, transitionId)}
        />
      )}
    </>
  )
}
