/*
 * Shows ticket details in two settings: a board that opens a ticket in a drawer, and three still
 * panels for a ticket whose edit data can't be loaded, one whose comments failed to refresh, and
 * no ticket at all. Edits in the drawer go through save in BoardWithDrawer, which changes the
 * local ticket list, and the board and the drawer both read from that list. The function that
 * supplies edit options is put on window.quartzMill when the module loads.
 */
import { type ComponentProps, useRef, useState } from 'react'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { Comment, JiraUpdateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { BoardView } from '../../work/board/BoardView'
import { TaskDetail } from '../../work/ticket/TaskDetail'
import { defaultTicketDrawerWidth, TicketDetailDrawer } from '../../work/ticket/TicketDetailDrawer'
import { samplePeople } from '../samplePeople'
import { pause, sampleBoards, sampleTickets, sampleTransitions } from '../sampleWork'
import { ViewStage } from '../ViewStage'

export const title = 'Ticket'
export const order = 210

const DESCRIPTION = `When the ledger answers **409** the refund worker treats it as a transport failure and posts the refund again with a new idempotency key. @Ines Carvalho saw it first in PAY-1471.

### Steps

1. Refund a captured payment in full.
2. Let the ledger lock the account for 2 s.
3. Watch \`refund-worker\` post twice.

> A 409 means that the first refund is booked. Read it back and stop.

The [runbook](https://northgate.example/wiki/refunds) says what to tell the customer.`

/**
 * The gap skips the third person, so the names depend on the order of samplePeople.
 */
const [ines, tomasz, , oluwaseun] = samplePeople

/**
 * The map step turns each plain text into a Markdown body and uses the position as id, "0" to "2".
 * The list runs from oldest to newest, so slice(2) further down leaves just the last comment.
 */
const comments = [
  {
    author: ines!,
    createdAt: '2026-03-06T09:12:00.000Z',
    body: 'Reproduced on staging: `POST /refunds` twice, **38 ms** apart. The second one has another key.',
  },
  {
    author: tomasz!,
    createdAt: '2026-03-07T16:40:00.000Z',
    body: `@Oluwaseun Adebayo-Whitcombe the fix is merged. Before it goes out:

- tell support about the 14 customers of Monday
- close PAY-1471 with it`,
  },
  {
    author: oluwaseun!,
    createdAt: '2026-03-10T14:02:00.000Z',
    body: 'Told them. I take the replay on Wednesday.',
  },
].map(({ body, ...rest }, id): Comment => ({ id: `${id}`, body: { format: 'markdown', body }, ...rest }))

/**
 * Its id is what the bridge below checks to make loading the edit data fail.
 */
const locked = sampleTicket({
  key: 'OPS-7',
  title: 'Renew the certificate of the status page',
  status: { id: 'approval', name: 'Waiting for approval by the customer', category: 'other' },
})

const bridge: Pick<QuartzMillBridge, 'getJiraEditMetadata'> = {
  async getJiraEditMetadata(ticketId) {
    // Throwing in an async function rejects the promise, so the caller sees a failed request. Any
    // other ticket gets the full set of editable fields and options.
    if (ticketId === locked.id) throw new Error('Jira is out of reach.')
    return {
      ticketId,
      editableFields: { title: true, description: true, labels: true, priority: true, assignee: true },
      priorityOptions: (['highest', 'high', 'medium', 'low', 'lowest'] as const).map(priority => ({
        id: priority,
        name: priority,
        priority,
      })),
      assigneeOptions: samplePeople,
      transitionOptions: sampleTransitions,
    }
  },
}
// Keeps the other bridge functions and replaces only getJiraEditMetadata.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...bridge } })

const nothing = () => {}
/**
 * Props common to all the ticket details here. They are spread first at each use, so a prop
 * written after them wins, as save does over the plain pause.
 */
const still: Omit<ComponentProps<typeof TaskDetail>, 'ticket'> = {
  comments,
  commentState: 'idle',
  onClose: nothing,
  onRefreshComments: nothing,
  // Fails each time after a short wait, so that both the sending state and the error message can
  // be seen.
  onAddComment: async () => {
    await pause()
    throw new Error('Jira credentials are missing. Reconnect Jira and try again.')
  },
  onUpdateTicket: pause,
}

const citations = { openTicketKey: nothing }

/**
 * The board is keyed by the number of tickets because BoardWithDrawer copies its tickets into
 * state on mount and ignores later props. A list of another length mounts it anew; a different
 * list of equal length would not.
 */
export function Section() {
  return (
    <AgentCitationsContext value={citations}>
      <ViewStage>{tickets => <BoardWithDrawer key={tickets.length} tickets={tickets} />}</ViewStage>
      <div className="gallery__columns">
        <div className="gallery__canvas">
          <TaskDetail {...still} ticket={locked} comments={[]} />
        </div>
        <div className="gallery__canvas">
          <TaskDetail
            {...still}
            ticket={sampleTickets(2)[1]}
            comments={comments.slice(2)}
            commentState="error"
            commentMessage="Unable to refresh comments."
          />
        </div>
        <div className="gallery__canvas">
          <TaskDetail {...still} ticket={undefined} />
        </div>
      </div>
    </AgentCitationsContext>
  )
}

/** Stands in for the shell and for Jira, which takes a moment to save. */
function BoardWithDrawer({ tickets: initial }: { tickets: Ticket[] }) {
  // Passed to the drawer as its anchor, so it has to sit on the element that wraps both board and
  // drawer.
  const canvas = useRef<HTMLDivElement>(null)
  // The initializer runs once per mount. Only the first ticket is enriched, with an assignee, a
  // long description and four labels; the others pass through unchanged.
  const [tickets, setTickets] = useState(() =>
    initial.map((ticket, index) =>
      index > 0
        ? ticket
        : {
            ...ticket,
            assignee: oluwaseun,
            description: { ...ticket.description, body: DESCRIPTION },
            labels: ['refunds', 'webhooks', 'customer-money', 'incident-2291'],
          },
    ),
  )
  // Selection and open state are separate: closing sets only open to false, so the drawer stays
  // mounted with its ticket, and the board keeps its selection.
  const [selectedTicketId, setSelectedTicketId] = useState<string>()
  const [open, setOpen] = useState(false)
  const [width, setWidth] = useState(defaultTicketDrawerWidth)
  // Looked up by id on each render instead of stored, so a saved change reaches the open drawer at
  // once. Before the first selection nothing matches and no drawer is rendered.
  const selected = tickets.find(({ id }) => id === selectedTicketId)

  const save = async ({ ticketId, patch }: JiraUpdateTicketInput) => {
    await pause()
    // A field missing from the patch keeps its old value, while an empty text or list counts as a
    // change: with labels set to [] the labels are cleared and the title stays. The status changes
    // only if transitionId matches a sample transition, and then becomes that transition's target.
    const update = (ticket: Ticket): Ticket => ({
      ...ticket,
      title: patch.title ?? ticket.title,
      description: { format: 'markdown', body: patch.description ?? ticket.description.body },
      labels: patch.labels ?? ticket.labels,
      status: sampleTransitions.find(({ id }) => id === patch.transitionId)?.to ?? ticket.status,
      updatedAt: new Date().toISOString(),
    })
    // The update works on the list as it is after the wait, so two saves that overlap don't undo
    // each other. The tickets captured at the call could be out of date by then.
    setTickets(now => now.map(ticket => (ticket.id === ticketId ? update(ticket) : ticket)))
  }
  const openTicket = (ticketId: string) => {
    setSelectedTicketId(ticketId)
    setOpen(true)
  }
  const close = () => setOpen(false)
  return (
    <div ref={canvas} style={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <BoardView
        tickets={tickets}
        selectedTicketId={selectedTicketId}
        boards={sampleBoards}
        selectedBoardId="delivery"
        boardColumns={[]}
        onSelectTicket={openTicket}
        onSelectBoard={nothing}
        onRequestMove={nothing}
      />
      {selected && (
        <TicketDetailDrawer
          ticket={selected}
          anchorRef={canvas}
          open={open}
          width={width}
          onWidthChange={setWidth}
          onClose={close}
        >
          <TaskDetail
            {...still}
            ticket={selected}
            onClose={close}
            onAskAgent={nothing}
            onBrainstorm={nothing}
            onUpdateTicket={save}
          />
        </TicketDetailDrawer>
      )}
    </div>
  )
}
