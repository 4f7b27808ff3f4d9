/*
 * The description field of a new task, with buttons that let the assistant draft, steer or rewrite
 * it. Each of the three goes through ask, which calls the task's assist, and on success announces
 * the change and closes the open panel. The text, the running step and the undo belong to the
 * task, while the open panel, the typed instruction and the announcement are held here. One
 * request runs at a time, so the buttons are disabled while any step is under way, creation
 * included.
 */
import { Compass, PencilLine, Sparkles, Undo2 } from 'lucide-react'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { Button } from '../../foundation/components/Button'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { isFocusLost } from '../../foundation/layers/isFocusLost'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import { REWRITE_STYLES, type RewriteStyle } from './rewriteStyles'
import type { DescriptionChange, NewTask } from './useNewTask'

/**
 * The keys are the names of the panels, as the open panel picks its hint from here.
 */
const HINTS = {
  steer: 'Describe what to change, then press Enter.',
  rewrite: 'Pick a style to rewrite the current body.',
}

/** The description, and the tools that write or change it. */
export function TaskDescription({ task }: { task: NewTask }) {
  const { description, step, canAssist, assist, undo } = task
  // One value for both panels, so opening one closes the other. Undefined means that neither is
  // open.
  const [panel, setPanel] = useState<'steer' | 'rewrite'>()
  // Kept here and not in the panel, so it outlives closing and reopening it.
  const [instruction, setInstruction] = useState('')
  const [news, setNews] = useState<string>()
  const fieldId = useId()
  const field = useRef<HTMLTextAreaElement>(null)
  const busy = step !== undefined
  // Goes on the steer panel, whose field is disabled during a request and so loses the focus.
  // After a failure the panel is still there and gets it back.
  const steering = useFocusAfterWork<HTMLDivElement>(busy)
  // Drafting needs a title and a project. Steering and rewriting also need a text to work on.
  const canRevise = canAssist && description.trim() !== ''

  /** The keyboard goes on in the text, unless it has gone elsewhere meanwhile. */
  function closePanel() {
    // Has to run while the panel is still in the page, because the check needs its element.
    if (isFocusLost(document.querySelector('.new-task__panel'))) field.current?.focus({ preventScroll: true })
    setPanel(undefined)
  }

  /** The description changes far from the pressed button, so people who listen are told of it. */
  async function ask(step: string, fallback: string, change?: DescriptionChange): Promise<boolean> {
    // Emptied first, so that two rewrites in a row are two changes of the text and not the same
    // sentence left standing.
    setNews(undefined)
    // False if the request failed, never started or was no longer awaited. The panel then stays
    // open for another try.
    const written = await assist(step, fallback, change)
    if (written) {
      // This is the step asked for in this call, not the task's running step of the same name
      // outside.
      setNews(step === 'draft' ? 'Description drafted.' : 'Description rewritten.')
      closePanel()
    }
    return written
  }

  const draft = () => ask('draft', 'Unable to draft ticket details.')

  async function steer() {
    const steeringInstruction = instruction.trim()
    // Enter gets here even when the Apply button is disabled, so its conditions are checked again.
    if (!canRevise || !steeringInstruction) return
    // Holds the description as it is now. What is typed during the request is not sent, but is
    // what Undo brings back once the answer has replaced it.
    const change = { currentDescription: description, steeringInstruction }
    // Cleared only after success, so a refused instruction can be sent again without typing it
    // anew.
    if (await ask('steer', 'Unable to steer ticket details.', change)) setInstruction('')
  }

  function rewrite(style: RewriteStyle) {
    const change = { currentDescription: description, steeringInstruction: style.instruction }
    // The id serves as the step, by which the style's button and the Rewrite button know to show
    // that they are busy.
    return ask(style.id, 'Unable to rewrite ticket details.', change)
  }

  function onSteerKey(event: KeyboardEvent) {
    // While an input method is composing, Enter accepts the proposed characters and must not send
    // a half-written instruction.
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter') void steer()
    else if (event.key === 'Escape') closePanel()
    else return
    // Reached only for Enter and Escape. Other keys have returned before, since preventing them
    // would stop the typing.
    event.preventDefault()
  }

  return (
    <div className="qm-field new-task__description">
      <label className="qm-field__label" htmlFor={fieldId}>
        Description
      </label>
      <div className="new-task__tools" role="toolbar" aria-label="Assistant tools">
        <Button
          small
          icon={Sparkles}
          tooltip="Draft the description from the title"
          busy={step === 'draft'}
          disabled={busy || !canAssist}
          onClick={draft}
        >
          Draft
        </Button>
        <Button
          small
          icon={Compass}
          tooltip="Steer the current body with your own instruction"
          aria-pressed={panel === 'steer'}
          busy={step === 'steer'}
          disabled={busy || !canRevise}
          onClick={() => (panel === 'steer' ? steer() : setPanel('steer'))}
        >
          Steer
        </Button>
        <Button
          small
          icon={PencilLine}
          tooltip="Rewrite the current body in a preset style"
          aria-pressed={panel === 'rewrite'}
          busy={REWRITE_STYLES.some(({ id }) => id === step)}
          disabled={busy || !canRevise}
          onClick={() => setPanel(panel === 'rewrite' ? undefined : 'rewrite')}
        >
          Rewrite
        </Button>
        {undo && (
          <Button
            small
            look="ghost"
            icon={Undo2}
            tooltip="Bring back the text from before"
            disabled={busy}
            onClick={undo}
          >
            Undo
          </Button>
        )}
        <p className="muted small cut">
          {panel ? HINTS[panel] : 'Draft, steer, or rewrite the description.'}
        </p>
      </div>
      {panel === 'steer' && (
        <div ref={steering} className="new-task__panel">
          <input
            className="qm-input"
            // biome-ignore lint/a11y/noAutofocus: it was just opened to write in
            autoFocus
            aria-label="Instruction"
            maxLength={4000}
            placeholder="Feedback, e.g. narrow scope or add QA criteria"
            disabled={busy}
            value={instruction}
            onChange={event => setInstruction(event.target.value)}
            onKeyDown={onSteerKey}
          />
          <Button
            busy={step === 'steer'}
            disabled={busy || !canRevise || !instruction.trim()}
            onClick={steer}
          >
            Apply
          </Button>
        </div>
      )}
      {panel === 'rewrite' && (
        <div className="new-task__panel">
          {REWRITE_STYLES.map(style => (
            <Button
              key={style.id}
              small
              busy={step === style.id}
              disabled={busy || !canRevise}
              onClick={() => rewrite(style)}
            >
              {style.label}
            </Button>
          ))}
        </div>
      )}
      <SpokenNews text={news} />
      <textarea
        ref={field}
        id={fieldId}
        className="qm-input"
        rows={10}
        placeholder="Context, proposed approach, acceptance criteria…"
        value={description}
        // One may type on while the assistant writes, since its text can be undone. What is typed while the ticket is
        // being created would not reach Jira.
        readOnly={step === 'create'}
        onChange={event => task.setDescription(event.target.value)}
      />
    </div>
  )
}
