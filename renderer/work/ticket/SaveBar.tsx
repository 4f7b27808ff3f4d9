import { useLayoutEffect, useRef } from 'react'
import { Button } from '../../foundation/components/Button'
import type { TicketEditor } from './useTicketEditor'

interface SaveBarProps {
  editor: Pick<TicketEditor, 'changeCount' | 'writeState' | 'writeMessage' | 'applyPatch' | 'discardChanges'>
}

export function SaveBar({ editor }: SaveBarProps) {
  const { changeCount, writeState, writeMessage, applyPatch, discardChanges } = editor
  const failure = writeState === 'error' && writeMessage
  const saving = writeState === 'saving'

  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const element = bar.current
    return () => {
      // It goes once its button has done its work, and that was disabled meanwhile: the keyboard stays in the panel.
      const { activeElement, body } = document
      if (activeElement === body || element?.contains(activeElement))
        element?.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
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
      <Button className="push" disabled={saving} onClick={discardChanges}>
        Discard
      </Button>
      <Button look="primary" busy={saving} onClick={applyPatch}>
        Save to Jira
      </Button>
    </footer>
  )
}
