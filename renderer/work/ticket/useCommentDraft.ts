import { useState } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'

interface CommentDraft {
  ticket: { id: string; key: string }
  body: string
  saving?: boolean
  message?: string
}

function keepBody({ ticket, body }: CommentDraft): CommentDraft | undefined {
  return body.trim() ? { ticket, body } : undefined
}

function describeComment({ ticket, body, saving }: CommentDraft): Unsaved {
  return { name: `a comment on ${ticket.key}`, text: body, isSaving: saving, place: { ticket } }
}

/** The comment that is being written on one ticket. It stays with that ticket until it is sent. */
export function useCommentDraft(
  { id, key }: Pick<Ticket, 'id' | 'key'>,
  onAddComment: (body: string) => Promise<unknown>,
) {
  const ticket = { id, key }
  const draftKey = `comment ${id}`
  const [draft = { ticket, body: '' }, change] = useDraft(draftKey, keepBody, describeComment)
  const { body } = draft
  const [sentTo, setSentTo] = useState<string>()
  return {
    ...draft,
    /** By this key a notice about an unsaved comment finds its field. */
    draftKey,
    /** A comment was sent, and nothing has been written since. */
    sent: sentTo === id,

    write(body: string) {
      setSentTo(undefined)
      change(now => ({ ...now, ticket, body }))
    },

    async send() {
      if (!body.trim() || draft.saving) return
      change(() => ({ ticket, body, saving: true }))
      try {
        await onAddComment(body.trim())
        // What was typed while the comment was on its way is the next one.
        change(now => (now && now.body !== body ? { ticket, body: now.body } : undefined))
        setSentTo(id)
      } catch (error) {
        const message = failureText(error, 'Unable to add comment.')
        change(now => ({ ticket, body: now?.body ?? body, message }))
      }
    },
  }
}
