/*
 * Asks for a session title, either for a new session or for a rename, and hands it to the parent
 * to save. The parent closes the dialog on success; a rejected save is shown here, with the typed
 * title still in the field.
 */
import { type FormEvent, useState } from 'react'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Field } from '../../foundation/components/Field'
import { failureText } from '../../foundation/failureText'

interface BrainstormSessionDialogProps {
  /** The session to be renamed. Without it, the dialog names a new one. */
  session?: BrainstormSession
  onCancel: () => void
  /** Closes the dialog once the session is saved, and rejects if it can't be. */
  onSave: (title: string) => Promise<void>
}

export function BrainstormSessionDialog({ session, onCancel, onSave }: BrainstormSessionDialogProps) {
  // Read on mount only, so a later change of `session` doesn't overwrite what is being typed.
  const [title, setTitle] = useState(session?.title ?? '')
  const [saving, setSaving] = useState(false)
  const [message, setMessage] = useState<string>()
  // A title of spaces counts as empty. `submit` checks this too, so the rule doesn't rest on the
  // disabled button alone.
  const incomplete = saving || !title.trim()

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (incomplete) return
    setSaving(true)
    setMessage(undefined)
    try {
      // Sends `Roadmap` for a typed ` Roadmap `, while the field keeps the spaces.
      await onSave(title.trim())
    } catch (error) {
      setMessage(failureText(error, 'Unable to save session.'))
      // Reset only on failure. After success the dialog is about to close, and staying busy until
      // then prevents a second save.
      setSaving(false)
    }
  }

  return (
    <Dialog label="Brainstorm" title={session ? 'Rename session' : 'New session'} onClose={onCancel}>
      <form onSubmit={submit}>
        <div className="qm-dialog__body">
          <Field label="Title">
            <input
              className="qm-input"
              autoFocus
              maxLength={160}
              placeholder="e.g. Notifications revamp"
              value={title}
              onChange={event => setTitle(event.target.value)}
            />
          </Field>
          {message && (
            <Banner tone="bad" boxed>
              {message}
            </Banner>
          )}
        </div>
        <footer className="qm-dialog__foot">
          <Button disabled={saving} onClick={onCancel}>
            Cancel
          </Button>
          <Button type="submit" look="primary" busy={saving} disabled={incomplete}>
            {session ? 'Save' : 'Create'}
          </Button>
        </footer>
      </form>
    </Dialog>
  )
}
