import { Pencil, X } from 'lucide-react'
import { useState } from 'react'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { CopyButton } from '../../foundation/components/CopyButton'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { failureText } from '../../foundation/failureText'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { formatDateTime } from '../../model/formatDateTime'

/** New notes begin with one, as the back end writes it. */
const TIME = /\b\d{4}-\d\d-\d\dT[\d:.]+Z/g

interface SessionNotesProps {
  session: BrainstormSession
  onSessionChange: (session: BrainstormSession) => void
}

/** Kept by the assistant as the talk goes on, and by whoever wants to write into them. */
export function SessionNotes({ session, onSessionChange }: SessionNotesProps) {
  const { id, contextMarkdown: notes } = session
  const [text, setText] = useState<string>()
  const [saving, setSaving] = useState(false)
  const [message, setMessage] = useState<string>()
  const editing = text !== undefined

  async function save() {
    if (text === undefined || saving) return
    setSaving(true)
    setMessage(undefined)
    try {
      onSessionChange(await window.quartzMill.updateBrainstormContextMarkdown({ id, contextMarkdown: text }))
      setText(undefined)
    } catch (error) {
      setMessage(failureText(error, 'Unable to save context notes.'))
    } finally {
      setSaving(false)
    }
  }

  return (
    <section className="brainstorm-part">
      <header className="panel__head">
        <Heading line level={3} label="Context" title="Session notes" />
        <div className="brainstorm__actions push">
          {editing ? (
            <IconButton
              small
              icon={X}
              label="Cancel editing"
              disabled={saving}
              onClick={() => setText(undefined)}
            />
          ) : (
            <>
              <CopyButton label="Copy notes as Markdown" text={notes} disabled={!notes.trim()} />
              <IconButton
                small
                icon={Pencil}
                label="Edit context notes"
                onClick={() => {
                  setMessage(undefined)
                  setText(notes)
                }}
              />
            </>
          )}
        </div>
      </header>
      {message && <Banner tone="bad">{message}</Banner>}
      {editing ? (
        <div className="brainstorm-notes">
          <textarea
            className="qm-input"
            // biome-ignore lint/a11y/noAutofocus: it stands in place of what was to be edited
            autoFocus
            aria-label="Session notes"
            rows={16}
            value={text}
            onChange={event => setText(event.target.value)}
            onKeyDown={event => {
              if (event.key !== 'Enter' || !(event.metaKey || event.ctrlKey)) return
              event.preventDefault()
              void save()
            }}
          />
          <div className="brainstorm-draft__actions">
            <Button small className="push" disabled={saving} onClick={() => setText(undefined)}>
              Cancel
            </Button>
            <Button small look="primary" busy={saving} onClick={save}>
              Save
            </Button>
          </div>
        </div>
      ) : notes.trim() ? (
        <div className="brainstorm-notes">
          <AgentMarkdown content={notes.replace(TIME, formatDateTime)} />
        </div>
      ) : (
        <EmptyState>
          No notes yet. The assistant will keep notes here as the conversation develops — or write your own.
        </EmptyState>
      )}
    </section>
  )
}
