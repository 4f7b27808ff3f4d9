import { Pencil, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { CopyButton } from '../../foundation/components/CopyButton'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useConfirm } from '../../foundation/components/useConfirm'
import { failureText } from '../../foundation/failureText'
import { useFocusAfterSwitch } from '../../foundation/layers/useFocusAfterSwitch'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'
import { formatDateTime } from '../../model/formatDateTime'

/** A time as the back end writes it above new notes. People read it in their own format. */
const TIME = /\b\d{4}-\d\d-\d\dT[\d:.]+Z/g

interface SessionNotesProps {
  session: BrainstormSession
  onSessionChange: (session: BrainstormSession) => void
}

interface NotesEdit {
  session: Pick<BrainstormSession, 'id' | 'title'>
  text: string
  /** The notes as they were when the editor was opened. */
  original: string
}

const keepTyped = (edit: NotesEdit) => (edit.text === edit.original ? undefined : edit)

function describeNotes({ session: { id, title } }: NotesEdit): Unsaved {
  return { name: `the notes of “${title}”`, place: { brainstormId: id } }
}

/** The notes of a session. The assistant writes them as the talk goes on, and people can edit them. */
export function SessionNotes({ session, onSessionChange }: SessionNotesProps) {
  const { id, title, contextMarkdown: notes } = session
  const draftKey = `brainstorm notes ${id}`
  const [edit, changeEdit] = useDraft<NotesEdit>(draftKey, keepTyped, describeNotes)
  const [opened, setOpened] = useState(false)
  const [saving, setSaving] = useState(false)
  const [message, setMessage] = useState<string>()
  const { confirm, confirmation } = useConfirm()
  const cancel = () => changeEdit(() => undefined)
  const part = useRef<HTMLElement>(null)
  useFocusAfterSwitch(part, edit ? 'editor' : 'notes')

  // An editor in which nothing was typed is closed with the session: left open, it would hide newer notes.
  useEffect(() => () => changeEdit(now => now && keepTyped(now)), [changeEdit])

  async function save() {
    if (!edit || saving) return
    const { text, original } = edit
    const quartzMill = window.quartzMill.inWorkspace()
    setSaving(true)
    setMessage(undefined)
    try {
      // The assistant may have changed the notes already, which the page only learns once its answer is complete.
      const { session: stored } = await quartzMill.getBrainstormSession(id)
      const lost = 'They were changed since you began to edit, and those changes would be lost.'
      const areNewer = stored.contextMarkdown !== original
      if (areNewer && !(await confirm('Replace the newer notes?', lost, 'Replace'))) return
      onSessionChange(await quartzMill.updateBrainstormContextMarkdown({ id, contextMarkdown: text }))
      cancel()
    } catch (error) {
      setMessage(failureText(error, 'Unable to save context notes.'))
    } finally {
      setSaving(false)
    }
  }

  return (
    <section ref={part} className="brainstorm-part">
      <header className="panel__head">
        <Heading line level={3} label="Context" title="Session notes" />
        <div className="brainstorm__actions push">
          {edit ? (
            <IconButton small icon={X} label="Cancel editing" disabled={saving} onClick={cancel} />
          ) : (
            <>
              <CopyButton label="Copy notes as Markdown" text={notes} disabled={!notes.trim()} />
              <IconButton
                small
                icon={Pencil}
                label="Edit context notes"
                onClick={() => {
                  setMessage(undefined)
                  setOpened(true)
                  changeEdit(() => ({ session: { id, title }, text: notes, original: notes }))
                }}
              />
            </>
          )}
        </div>
      </header>
      {message && <Banner tone="bad">{message}</Banner>}
      {edit ? (
        <div ref={opened ? bringIntoView : undefined} className="brainstorm-notes">
          <textarea
            className="qm-input"
            // biome-ignore lint/a11y/noAutofocus: it stands in place of what was to be edited
            autoFocus={opened}
            aria-label="Session notes"
            data-draft={draftKey}
            rows={16}
            value={edit.text}
            readOnly={saving}
            onChange={event => changeEdit(now => now && { ...now, text: event.target.value })}
            onKeyDown={event => {
              if (event.key !== 'Enter' || !(event.metaKey || event.ctrlKey)) return
              event.preventDefault()
              void save()
            }}
          />
          <div className="brainstorm-draft__actions">
            <Button small className="push" disabled={saving} onClick={cancel}>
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
      {confirmation}
    </section>
  )
}

/** The notes are last in their column, so the editor and its buttons would open below the window's edge. */
function bringIntoView(editor: HTMLElement | null) {
  editor?.scrollIntoView({ block: 'nearest' })
}
