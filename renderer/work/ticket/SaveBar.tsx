/*
 * Shows how many changes wait, or why the last save failed, beside the buttons that drop or send
 * them. It keeps no edits of its own: all of them live in the editor that the parent passes in,
 * and the parent decides when the bar is mounted.
 */
import { useLayoutEffect, useRef } from 'react'
import { Button } from '../../foundation/components/Button'
import { useConfirm } from '../../foundation/components/useConfirm'
import { isFocusLost } from '../../foundation/layers/isFocusLost'
import type { TicketEditor } from './useTicketEditor'

interface SaveBarProps {
  editor: Pick<
    TicketEditor,
    'changeCount' | 'hasText' | 'writeState' | 'writeMessage' | 'applyPatch' | 'discardChanges'
  >
}

export function SaveBar({ editor }: SaveBarProps) {
  const { changeCount, hasText, writeState, writeMessage, applyPatch, discardChanges } = editor
  // An error without a message gives an empty value here, and the bar falls back to the count.
  const failure = writeState === 'error' && writeMessage
  const saving = writeState === 'saving'
  const { confirm, confirmation } = useConfirm()

  async function discard() {
    // Without written text the question is skipped, and the changes are dropped at once.
    const sure =
      !hasText ||
      (await confirm(
        'Discard these changes?',
        'What you wrote is not in Jira yet, and will be lost.',
        'Discard',
      ))
    if (sure) discardChanges()
  }

  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    // Taken on mount, so that the cleanup doesn't depend on what the ref holds by then.
    const element = bar.current
    return () => {
      // The bar goes once its button has done its work. The keyboard was on that button, and stays in the panel.
      if (isFocusLost(element)) element?.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
    }
  }, [])
  return (
    <footer ref={bar} className="save-bar">
      {failure ? (
        <p className="save-bar__failure selectable" role="alert">
          {failure}
        </p>
      ) : (
        <p role="status">
          {changeCount} unsaved {changeCount === 1 ? 'change' : 'changes'}
        </p>
      )}
      <Button className="push" disabled={saving} onClick={discard}>
        Discard
      </Button>
      <Button look="primary" busy={saving} onClick={applyPatch}>
        Save to Jira
      </Button>
      {confirmation}
    </footer>
  )
}
