/*
 * Draws the body and the footer of a wizard from the state of its submission. Until that state is
 * 'success' there is a form, whose submit event goes to the hook's `submit`. Afterwards the form
 * is gone, and a message with a single button stands in its place.
 */
import { CircleCheck, Plug, ShieldCheck } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { Button } from '../../foundation/components/Button'
import type { WizardSubmit } from './useConnectionWizardSubmit'
import { WizardFailure } from './WizardFailure'

export interface ConnectionWizardPanelProps {
  securityMessage: string
  submission: WizardSubmit
  successMessage: string
  onClose: () => void
  /**
   * Without it, the button after a success calls `onClose`, the same as Cancel.
   */
  onDone?: () => void
  doneLabel?: string
  /** False when the fields hold their own submit button. */
  showSubmit?: boolean
  /**
   * Concerns the panel's own submit button alone. Fields that bring their own button have to
   * disable it themselves.
   */
  submitDisabled?: boolean
  children: ReactNode
}

/** The form of every wizard. Once the service is connected, a message says so in its place. */
export function ConnectionWizardPanel({
  securityMessage,
  submission: { state, error, isForSession, submit },
  successMessage,
  onClose,
  onDone = onClose,
  doneLabel = 'Done',
  showSubmit = true,
  submitDisabled = false,
  children,
}: ConnectionWizardPanelProps) {
  // Stands above the early return, because React needs the same hooks in the same order on every
  // render.
  const messageId = useId()
  const testing = state === 'testing'
  if (state === 'success') {
    return (
      <>
        <div className="qm-dialog__body">
          <p id={messageId} className="connection-wizard__success">
            <CircleCheck />
            {successMessage}
            {isForSession &&
              " This computer's key store is missing or locked, so the connection lasts until QuartzMill closes."}
          </p>
        </div>
        <footer className="qm-dialog__foot">
          {/* The button takes the keyboard, and the message is read out with it. */}
          <Button look="primary" autoFocus aria-describedby={messageId} onClick={onDone}>
            {doneLabel}
          </Button>
        </footer>
      </>
    )
  }
  // Serves 'idle', 'testing' and 'error' alike. A new try replaces the whole outcome, so `error`
  // is gone while it runs. The next failure therefore mounts `WizardFailure` anew, and that is
  // what scrolls it into sight again.
  return (
    <form onSubmit={submit}>
      <div className="qm-dialog__body qm-scroll">
        <p className="connection-wizard__security">
          <ShieldCheck />
          {securityMessage}
        </p>
        {children}
        {error && <WizardFailure>{error}</WizardFailure>}
      </div>
      <footer className="qm-dialog__foot">
        <Button onClick={onClose}>Cancel</Button>
        {showSubmit && (
          <Button type="submit" look="primary" icon={Plug} busy={testing} disabled={submitDisabled}>
            {testing ? 'Testing…' : 'Test & Connect'}
          </Button>
        )}
      </footer>
    </form>
  )
}
