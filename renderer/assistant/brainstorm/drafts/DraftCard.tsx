/*
 * Shows one draft in one of three modes: reading it, editing it or choosing how to create its
 * ticket. Typed text lives in useDraft and not in the card, so it outlasts the card. Saving goes
 * through `attempt`, which hands the changed draft to the parent and returns to reading, or shows
 * the failure and leaves everything for another try. Creation is given the same function.
 */
import { Pencil, TicketPlus, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'
import type { Project } from '../../../../shared/jira/jiraProjects'
import { Banner } from '../../../foundation/components/Banner'
import { Button } from '../../../foundation/components/Button'
import { CopyButton } from '../../../foundation/components/CopyButton'
import { IconButton } from '../../../foundation/components/IconButton'
import { useConfirm } from '../../../foundation/components/useConfirm'
import { failureText } from '../../../foundation/failureText'
import { isFocusLost } from '../../../foundation/layers/isFocusLost'
import { useFocusAfterRemoval } from '../../../foundation/layers/useFocusAfterRemoval'
import type { Unsaved } from '../../../foundation/unsaved'
import { useDraft } from '../../../foundation/useDraft'
import { excerptOf } from '../../../model/excerptOf'
import { CreateTicketPanel } from './CreateTicketPanel'
import { buildBrainstormDraftMarkdown } from './draftMarkdown'
import { useTicketChoice } from './useTicketChoice'
import { isBeingCreated, useTicketCreation } from './useTicketCreation'

interface DraftCardProps {
  draft: BrainstormTicketDraft
  jiraProjects: readonly Project[]
  onChange: (draft: BrainstormTicketDraft) => void
  onDismissed: () => void
}

/** Headings are left out of the excerpt: they only say what kind of text follows. */
const HEADINGS = /^#+ .*$/gm

type Mode = 'reading' | 'editing' | 'creating'

interface DraftEdit {
  /**
   * Kept with the edit so that describeEdit can say where the text belongs without having the
   * draft.
   */
  sessionId: string
  title: string
  description: string
  /** False after Cancel, which keeps what was typed for the next time. */
  open: boolean
}

/**
 * Returns a closed edit as well, because its text is to be found again when the editor is next
 * opened.
 */
const keepWhole = (edit: DraftEdit) => edit

/**
 * A cancelled edit gives undefined, so it isn't named as unsaved although its text is still kept.
 */
function describeEdit({ sessionId, title, open }: DraftEdit): Unsaved | undefined {
  return open ? { name: `the draft “${title}”`, place: { brainstormId: sessionId } } : undefined
}

export function DraftCard({ draft, jiraProjects, onChange, onDismissed }: DraftCardProps) {
  const draftKey = `brainstorm draft ${draft.id}`
  const [edit, changeEdit] = useDraft<DraftEdit>(draftKey, keepWhole, describeEdit)
  // Computed once, when the card is first drawn. A creation still under way goes before an open
  // editor, so that someone who comes back sees it.
  const [mode, setMode] = useState<Mode>(() =>
    isBeingCreated(draft.id) ? 'creating' : edit?.open ? 'editing' : 'reading',
  )
  // The typed text if there is any, otherwise the stored one. Where the stored title is meant, as
  // in the heading, `draft.title` is used.
  const { title, description } = edit ?? { title: draft.title, description: draft.descriptionMarkdown }
  const [working, setWorking] = useState(false)
  const [message, setMessage] = useState<string>()
  // Held here and not in the panel, which is removed on Cancel and would take the choice with it.
  const choice = useTicketChoice(draft.issueType, jiraProjects, setMessage)
  const { confirm, confirmation } = useConfirm()
  const card = useRef<HTMLElement>(null)
  useFocusAfterRemoval(card)
  // During the render that changes the mode this still holds the former one. The title field
  // focuses itself only if that wasn't editing, so a card that comes back with its editor open
  // doesn't pull the focus to itself.
  const lastMode = useRef(mode)

  // The button that was pressed has gone, and the keyboard goes on in what took its place.
  useEffect(() => {
    // Takes the first match in the page's order: the project select when creating, “Create in
    // Jira” when reading. Focus that is already somewhere else is left alone.
    if (mode !== lastMode.current && isFocusLost())
      card.current?.querySelector<HTMLElement>('[role=combobox], .qm-btn--primary')?.focus()
    lastMode.current = mode
  }, [mode])

  // The order of the spreads matters. The first key press finds no edit and starts from the shown
  // texts, later ones start from the latest edit, and the change comes on top. Typing “Refund at
  // once” over “Refund online” thus keeps the stored description.
  const type = (change: Partial<DraftEdit>) =>
    changeEdit(now => ({ sessionId: draft.sessionId, title, description, ...now, ...change, open: true }))

  function showEditor(open: boolean) {
    // Without an edit there is nothing to mark: pressing Edit alone makes none, and the first key
    // press does.
    changeEdit(now => now && { ...now, open })
    setMode(open ? 'editing' : 'reading')
  }

  /** Runs what changes the draft, and shows the changed draft or why it failed. */
  async function attempt(run: () => Promise<BrainstormTicketDraft>, fallback: string) {
    setWorking(true)
    setMessage(undefined)
    try {
      // If this rejects, the next two lines are skipped, so the typed text and the mode stay.
      onChange(await run())
      // With the edit gone, the fields fall back on the draft, which by now is the changed one.
      changeEdit(() => undefined)
      setMode('reading')
    } catch (error) {
      setMessage(failureText(error, fallback))
    } finally {
      setWorking(false)
    }
  }

  // Sends both texts, also when just one was changed.
  const save = () =>
    attempt(
      () =>
        window.quartzMill.updateBrainstormDraft({
          id: draft.id,
          patch: { title, descriptionMarkdown: description },
        }),
      'Unable to save draft.',
    )

  const create = useTicketCreation(draft, { attempt, confirm, onChange })

  async function dismiss() {
    // Names the stored title, which is the one in the list, even if another was typed.
    if (!(await confirm(`Dismiss draft “${draft.title}”?`, 'It is deleted for good.', 'Dismiss'))) return
    setWorking(true)
    // Only success calls `onDismissed`. On failure the card stays, and its button can be pressed
    // again.
    await window.quartzMill.dismissBrainstormDraft(draft.id).then(onDismissed, () => {})
    setWorking(false)
  }

  // The mode picks the fields and buttons, while similar tickets and messages show in all three.
  // The note for a draft with `sentAt` waits until no request is running, since until then the
  // outcome is open.
  return (
    <article ref={card} className="qm-card brainstorm-draft" aria-label={draft.title}>
      {mode === 'editing' ? (
        <>
          <input
            className="qm-input"
            // biome-ignore lint/a11y/noAutofocus: it stands in place of the button that was pressed
            autoFocus={lastMode.current !== 'editing'}
            aria-label="Title"
            data-draft={draftKey}
            maxLength={255}
            value={title}
            readOnly={working}
            onChange={event => type({ title: event.target.value })}
          />
          <textarea
            className="qm-input"
            rows={5}
            aria-label="Description"
            value={description}
            readOnly={working}
            onChange={event => type({ description: event.target.value })}
          />
        </>
      ) : (
        <>
          <h4>{draft.title}</h4>
          <p className="brainstorm-draft__text">
            {excerptOf(draft.descriptionMarkdown.replace(HEADINGS, ''))}
          </p>
        </>
      )}
      {draft.similarTickets?.length ? (
        <div className="brainstorm-draft__similar">
          <p>Similar existing tickets</p>
          <ul>
            {draft.similarTickets.map(ticket => (
              <li key={ticket.id}>
                <span className="key">{ticket.key}</span>
                <span className="cut">{ticket.title}</span>
              </li>
            ))}
          </ul>
        </div>
      ) : null}
      {draft.sentAt && !working && (
        <p className="brainstorm-draft__doubt small" data-tone="warn">
          It may be there: look before you apply it again.
        </p>
      )}
      {message && (
        <Banner tone="bad" boxed>
          {message}
        </Banner>
      )}
      {mode === 'creating' && (
        <CreateTicketPanel
          {...choice}
          jiraProjects={jiraProjects}
          creating={working}
          onCancel={() => setMode('reading')}
          onCreate={create}
        />
      )}
      {mode === 'editing' && (
        <div className="brainstorm-draft__actions">
          <Button small disabled={working} className="push" onClick={() => showEditor(false)}>
            Cancel
          </Button>
          <Button small look="primary" busy={working} onClick={save}>
            Save
          </Button>
        </div>
      )}
      {mode === 'reading' && (
        <div className="brainstorm-draft__actions">
          <CopyButton label="Copy" tooltip="Copy as Markdown" text={buildBrainstormDraftMarkdown(draft)} />
          <IconButton small icon={Pencil} label="Edit" onClick={() => showEditor(true)} />
          <IconButton small icon={Trash2} label="Dismiss" busy={working} onClick={dismiss} />
          <Button small look="primary" icon={TicketPlus} className="push" onClick={() => setMode('creating')}>
            Create in Jira
          </Button>
        </div>
      )}
      {confirmation}
    </article>
  )
}
