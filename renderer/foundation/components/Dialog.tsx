import { X } from 'lucide-react'
import { type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '../joinClassNames'
import { useEscape } from '../layers/useEscape'
import { useFocusTrap } from '../layers/useFocusTrap'
import { useFocusWhileOpen } from '../layers/useFocusWhileOpen'
import { Heading } from './Heading'
import { IconButton } from './IconButton'

interface DialogProps {
  label?: string
  title: string
  /** For screen readers, where the title alone wouldn't say what opened. */
  ariaLabel?: string
  note?: string
  onClose: () => void
  /** What Escape and a click beside the dialog do, unless they close it as its button does. */
  onDismiss?: () => void
  closeLabel?: string
  /** Set while something runs that must not be left half-way. */
  closeDisabled?: boolean
  closeOnEscape?: boolean
  closeOnBackdrop?: boolean
  className?: string
  /** A `qm-dialog__body` and, for its buttons, a `qm-dialog__foot`; both may stand in a form. */
  children: ReactNode
}

/** A task apart from the page. It is there while it is rendered. */
export function Dialog({
  label,
  title,
  ariaLabel,
  note,
  onClose,
  onDismiss = onClose,
  closeLabel = 'Close',
  closeDisabled,
  closeOnEscape = true,
  closeOnBackdrop = true,
  className,
  children,
}: DialogProps) {
  const box = useRef<HTMLDivElement>(null)
  const pressedBackdrop = useRef(false)
  const titleId = useId()
  useLayoutEffect(() => {
    const { offsetTop = 0, parentElement } = box.current ?? {}
    parentElement?.style.setProperty('--dialog-top', `${offsetTop}px`)
  }, [])
  useFocusWhileOpen(box)
  useFocusTrap(box)
  useEscape(() => {
    if (closeOnEscape) onDismiss()
  })

  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: Escape does the same
    <div
      className="qm-backdrop"
      onPointerDown={event => {
        pressedBackdrop.current = event.target === event.currentTarget
      }}
      onClick={event => {
        // Selecting text beyond the dialog's edge ends in a click on the backdrop too.
        if (closeOnBackdrop && pressedBackdrop.current && event.target === event.currentTarget) onDismiss()
      }}
    >
      <div
        ref={box}
        className={joinClassNames('qm-dialog', className)}
        role="dialog"
        aria-modal="true"
        aria-label={ariaLabel}
        aria-labelledby={ariaLabel ? undefined : titleId}
        tabIndex={-1}
      >
        <header className="qm-dialog__head">
          <Heading label={label} title={title} note={note} id={titleId} />
          <IconButton
            icon={X}
            label={closeLabel}
            tooltip={undefined}
            disabled={closeDisabled}
            onClick={onClose}
          />
        </header>
        {children}
      </div>
    </div>,
    document.body,
  )
}
