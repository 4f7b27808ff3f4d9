/*
 * Shows how many changes wait to be saved, or why the last save failed, with buttons to discard or
 * save them. Everything comes from the ticket editor. Discarding is locked while a save runs.
 */
import { Button } from '../../foundation/components/Button'
import type { TicketEditor } from './useTicketEditor'

interface SaveBarProps {
  editor: Pick<TicketEditor, 'changeCount' | 'writeState' | 'writeMessage' | 'applyPatch' | 'discardChanges'>
}

export function SaveBar({ editor }: SaveBarProps) {
  const { changeCount, writeState, writeMessage, applyPatch, discardChanges } = editor
  // An error without a message gives undefined here, and the bar falls back to the count of
  // changes.
  const failure = writeState === 'error' && writeMessage
  const saving = writeState === 'saving'
  return (
    <footer className="save-bar">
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
