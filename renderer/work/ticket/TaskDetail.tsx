/*
 * Draws one Jira ticket as an editor, or a hint when none is selected. Edits from the title,
 * choices, labels and description flow into one editor object, which compares them with the ticket
 * and sends them in a single update. Comments go their own way, straight through onAddComment. As
 * long as changes are waiting, the save bar carries the outcome of a save; once the count is 0, a
 * note in the body takes over, so the two never show together.
 */
import './taskDetail.css'
import { type ReactNode, useContext, useLayoutEffect, useMemo, useRef } from 'react'
import type { Comment, JiraUpdateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { Heading } from '../../foundation/components/Heading'
import { News } from '../../foundation/components/News'
import { joinClassNames } from '../../foundation/joinClassNames'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { SaveBar } from './SaveBar'
import { TicketChoices } from './TicketChoices'
import { TicketComments } from './TicketComments'
import { TicketDescription } from './TicketDescription'
import { TicketLabels } from './TicketLabels'
import { TicketTitle } from './TicketTitle'
import { TicketToolbar } from './TicketToolbar'
import { useEditMetadata } from './useEditMetadata'
import { useTicketEditor } from './useTicketEditor'

export interface TaskDetailProps {
  /**
   * Undefined means that nothing is selected.
   */
  ticket: Ticket | undefined
  /** Oldest first. */
  comments: Comment[]
  commentState: 'idle' | 'loading' | 'error'
  commentMessage?: string
  /** The ticket is of a service project, whose customers read its comments. */
  customersRead?: boolean
  onClose: () => void
  onAskAgent?: (ticket: Ticket) => void
  onBrainstorm?: (ticket: Ticket) => void
  onRefreshComments: () => void
  /**
   * A rejected promise keeps the written comment in its field, so a failure must not be swallowed
   * by the caller.
   */
  onAddComment: (body: string) => Promise<unknown>
  /**
   * The promise has to settle with the save itself: until then the bar is busy, and a rejection is
   * what turns into the failure message.
   */
  onUpdateTicket: (input: JiraUpdateTicketInput) => Promise<unknown>
  /** Further sections about the ticket, between its description and its comments. */
  children?: ReactNode
}

/** The editor of one Jira ticket. Changes are collected here and sent together. */
export function TaskDetail({ ticket, ...props }: TaskDetailProps) {
  // The split keeps the hooks below free of a missing ticket, as hooks can't be called behind a
  // condition.
  if (ticket) return <TicketEditorView ticket={ticket} {...props} />
  return (
    <article className="task-detail task-detail--empty">
      <Heading
        label="Task Detail"
        title="No task selected"
        note="Sync Jira tasks, then select one from the queue."
      />
    </article>
  )
}

function TicketEditorView({
  ticket,
  comments,
  commentState,
  commentMessage,
  customersRead,
  onClose,
  onAskAgent,
  onBrainstorm,
  onRefreshComments,
  onAddComment,
  onUpdateTicket,
  children,
}: TaskDetailProps & { ticket: Ticket }) {
  // This component has no key, so it stays mounted when another ticket comes in, and the hook has
  // to swap the edits by the ticket it is given. The title and labels do have the ticket's id as
  // key, and start afresh.
  const editor = useTicketEditor(ticket, onUpdateTicket)
  // The status is passed as well because the possible transitions depend on it.
  const choices = useEditMetadata(ticket.id, ticket.status.id)
  const { canEdit, isLoading, assigneeOptions } = choices
  const { edits, edit, changeCount, writeState, writeMessage } = editor

  const body = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each ticket is read from its top
  useLayoutEffect(() => {
    // The scrolling element is reused for the next ticket and would keep the old position.
    body.current?.scrollTo(0, 0)
  }, [ticket.id])

  // The link data from outside is passed on unchanged; only the names that can be mentioned are
  // set for this ticket.
  const { openTicketKey, projectKeys } = useContext(AgentCitationsContext)
  const { assignee, reporter } = ticket
  // Every keystroke in an edit may draw this component again. A new object each time would redraw
  // all readers of the context, even though no name has changed.
  const citations = useMemo(() => {
    // The assignable people are missing until the edit choices have arrived; the list is then
    // built once more.
    const people = [assignee, reporter, ...comments.map(({ author }) => author), ...(assigneeOptions ?? [])]
    // The empty array drops a missing person or name. With assignee Ann, no reporter and a comment
    // by Ann this gives Ann twice, and the Set below leaves one.
    const names = people.flatMap(person => person?.displayName ?? [])
    return { openTicketKey, projectKeys, mentionNames: [...new Set(names)] }
  }, [openTicketKey, projectKeys, assignee, reporter, comments, assigneeOptions])

  return (
    <AgentCitationsContext value={citations}>
      <article className="task-detail">
        <header className="task-detail__head">
          <TicketToolbar
            ticket={ticket}
            onClose={onClose}
            onAskAgent={onAskAgent}
            onBrainstorm={onBrainstorm}
          />
          <TicketTitle
            key={ticket.id}
            title={ticket.title}
            text={edits.title}
            editable={canEdit('title')}
            busy={isLoading}
            onChange={title => edit({ title })}
          />
        </header>
        <div ref={body} className="task-detail__body qm-scroll">
          <div>
            <TicketChoices ticket={ticket} choices={choices} edits={edits} onChange={edit} />
            <TicketLabels
              key={ticket.id}
              labels={ticket.labels}
              text={edits.labelsText}
              editable={canEdit('labels')}
              busy={isLoading}
              onChange={labelsText => edit({ labelsText })}
            />
            <TicketDescription
              saved={ticket.description.body}
              text={edits.description}
              editable={canEdit('description')}
              busy={isLoading}
              editing={editor.editingDescription}
              onEdit={editor.editDescription}
              onChange={description => edit({ description })}
            />
            {children}
            <TicketComments
              ticket={ticket}
              comments={comments}
              commentState={commentState}
              commentMessage={commentMessage}
              customersRead={customersRead}
              onRefreshComments={onRefreshComments}
              onAddComment={onAddComment}
            />
            <News>
              {writeMessage && changeCount === 0 && (
                <p
                  className={joinClassNames(
                    'save-bar',
                    'save-bar--note',
                    writeState === 'error' && 'save-bar--failed',
                  )}
                >
                  {writeMessage}
                </p>
              )}
            </News>
          </div>
        </div>
        {changeCount > 0 && <SaveBar editor={editor} />}
      </article>
    </AgentCitationsContext>
  )
}
