import { failureText } from '../../foundation/failureText'
import { useDraft } from '../../foundation/useDraft'

interface CommentDraft {
  body: string
  saving?: boolean
  message?: string
}

function keepBody({ body }: CommentDraft): CommentDraft | undefined {
  return body.trim() ? { body } : undefined
}

/** The comment that is being written on one ticket. It stays with that ticket until it is sent. */
export function useCommentDraft(ticketId: string, onAddComment: (body: string) => Promise<unknown>) {
  const [draft = { body: '' }, change] = useDraft(`comment ${ticketId}`, keepBody)
  const { body } = draft
  return {
    ...draft,
    write: (body: string) => change(now => ({ ...now, body })),

    async send() {
      if (!body.trim() || draft.saving) return
      change(() => ({ body, saving: true }))
      try {
        await onAddComment(body.trim())
        // What was typed since then is the next comment.
        change(now => (now && now.body !== body ? { body: now.body } : undefined))
      } catch (error) {
        const message = failureText(error, 'Unable to add comment.')
        change(now => ({ body: now?.body ?? body, message }))
      }
    },
  }
}
