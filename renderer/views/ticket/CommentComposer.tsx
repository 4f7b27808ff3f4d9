/*
 * A form for one new comment, sent by its button or by Ctrl or Cmd with Enter. Both ways lead
 * through the same submit, which keeps the text if sending fails and shows the reason under the
 * field.
 */
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { failureText } from '../../foundation/failureText'
import { keepTextOnEscape } from './keepTextOnEscape'

export function CommentComposer({ onAddComment }: { onAddComment: (body: string) => Promise<unknown> }) {
  const [body, setBody] = useState('')
  const [saving, setSaving] = useState(false)
  const [message, setMessage] = useState<string>()
  const form = useRef<HTMLFormElement>(null)
  const blank = !body.trim()

  // Sent by key, it may fail below the edge of the panel.
  useEffect(() => {
    if (message) form.current?.scrollIntoView({ block: 'nearest' })
  }, [message])

  const submit = async (event: FormEvent | KeyboardEvent) => {
    event.preventDefault()
    // The disabled button doesn't stop the keyboard shortcut, so blank text and a second send
    // during the first are turned away here.
    if (blank || saving) return
    setSaving(true)
    // Clearing the message first also makes the same failure count as a change the next time, so
    // the effect above scrolls to it again.
    setMessage(undefined)
    try {
      await onAddComment(body.trim())
      // What was typed since then is the next comment.
      setBody(now => (now === body ? '' : now))
    } catch (error) {
      setMessage(failureText(error, 'Unable to add comment.'))
    }
    setSaving(false)
  }

  return (
    <form ref={form} className="comment-composer" onSubmit={submit}>
      <textarea
        className="qm-input"
        aria-label="Comment"
        placeholder="Add a comment…"
        value={body}
        // With the button below it
        onFocus={() => form.current?.scrollIntoView({ block: 'nearest' })}
        onChange={event => setBody(event.target.value)}
        onKeyDown={event => {
          // Enter alone still starts a new line. Escape is held back only while there is text to
          // lose; in a blank field it passes through.
          if (event.key === 'Enter' && (event.metaKey || event.ctrlKey)) submit(event)
          else if (!blank) keepTextOnEscape(event)
        }}
      />
      {message && (
        <Banner tone="bad" boxed>
          {message}
        </Banner>
      )}
      <Button type="submit" busy={saving} disabled={blank || saving}>
        Comment
      </Button>
    </form>
  )
}
