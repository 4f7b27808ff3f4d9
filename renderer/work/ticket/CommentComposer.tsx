import { useEffect, useId, useLayoutEffect, useRef } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { keepTextOnEscape } from './keepTextOnEscape'
import { useCommentDraft } from './useCommentDraft'
import { useStayInSight } from './useStayInSight'

interface CommentComposerProps {
  ticket: Ticket
  customersRead?: boolean
  onAddComment: (body: string) => Promise<unknown>
}

export function CommentComposer({ ticket, customersRead, onAddComment }: CommentComposerProps) {
  const { draftKey, body, saving = false, message, sent, write, send } = useCommentDraft(ticket, onAddComment)
  const form = useRef<HTMLFormElement>(null)
  const field = useRef<HTMLTextAreaElement>(null)
  const readersId = useId()
  const blank = !body.trim()
  useStayInSight(form, ticket.id)

  // Whoever comes back to a comment that they began goes on at its end.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another ticket's comment comes into the same field
  useLayoutEffect(() => {
    const end = field.current?.value.length ?? 0
    field.current?.setSelectionRange(end, end)
  }, [draftKey])

  // A comment that is sent by key may fail where nobody sees it, below the edge of the panel.
  useEffect(() => {
    if (message) form.current?.scrollIntoView({ block: 'nearest' })
  }, [message])

  return (
    <form
      ref={form}
      className="comment-composer"
      onSubmit={event => {
        event.preventDefault()
        // The button can't keep the keyboard: there is nothing to send until more is written.
        field.current?.focus()
        void send()
      }}
    >
      <textarea
        ref={field}
        className="qm-input"
        aria-label="Comment"
        aria-describedby={customersRead ? readersId : undefined}
        data-draft={draftKey}
        placeholder="Add a comment…"
        value={body}
        // The whole form, so that the button below the field is in sight as well.
        onFocus={() => form.current?.scrollIntoView({ block: 'nearest' })}
        onChange={event => write(event.target.value)}
        onKeyDown={event => {
          if (event.key === 'Enter' && (event.metaKey || event.ctrlKey)) {
            event.preventDefault()
            void send()
          } else if (!blank) keepTextOnEscape(event)
        }}
      />
      {message && (
        <Banner tone="bad" boxed>
          {message}
        </Banner>
      )}
      <SpokenNews text={sent ? 'Comment added.' : undefined} />
      <div className="comment-composer__foot">
        {customersRead && (
          <p id={readersId} className="small">
            Customers can read this.
          </p>
        )}
        <Button type="submit" className="push" data-once busy={saving} disabled={blank || saving}>
          Comment
        </Button>
      </div>
    </form>
  )
}
