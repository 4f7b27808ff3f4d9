/*
 * Sets the shared wizard panel either in a modal dialog or in a section of the page. The props for
 * the heading are taken out, and the rest goes on to the panel. Both containers take the same
 * props, so the variant only decides which of them is rendered.
 */
import './wizards.css'
import { X } from 'lucide-react'
import { useId, useRef } from 'react'
import { Dialog } from '../../foundation/components/Dialog'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useEscape } from '../../foundation/layers/useEscape'
import { useFocusWhileOpen } from '../../foundation/layers/useFocusWhileOpen'
import { ConnectionWizardPanel, type ConnectionWizardPanelProps } from './ConnectionWizardPanel'
import type { ConnectionWizardProps } from './ConnectionWizardProps'

/**
 * `onClose` is left out because the frame itself sets it, from `onCancel`.
 */
interface ProviderWizardFrameProps
  extends Pick<ConnectionWizardProps, 'variant' | 'workspaceName' | 'onCancel'>,
    Omit<ConnectionWizardPanelProps, 'onClose'> {
  sectionLabel: string
  providerName: string
}

export function ProviderWizardFrame({
  variant = 'modal',
  workspaceName,
  sectionLabel,
  providerName,
  onCancel,
  ...panel
}: ProviderWizardFrameProps) {
  // An absent variant gives the modal. Both components are declared outside the render: one
  // created in here would be a new type each time, and React would rebuild the form on every
  // keystroke.
  const Frame = variant === 'inline' ? ConnectionWizardInline : ConnectionWizardModal
  return (
    <Frame
      label={sectionLabel}
      title={`Connect ${providerName}${workspaceName ? ` for ${workspaceName}` : ''}`}
      panel={{ ...panel, onClose: onCancel }}
    />
  )
}

interface FrameProps {
  label: string
  title: string
  panel: ConnectionWizardPanelProps
}

/** Neither Escape nor a click beside a wizard throws away a token that was just typed. */
function ConnectionWizardModal({ panel, ...heading }: FrameProps) {
  return (
    <Dialog
      {...heading}
      className="connection-modal"
      closeOnEscape={false}
      closeOnBackdrop={false}
      onClose={panel.onClose}
    >
      <ConnectionWizardPanel {...panel} />
    </Dialog>
  )
}

/**
 * The inline variant draws its own header and close button. The section's `tabIndex` of -1 lets
 * code focus it without making it a stop for the Tab key.
 */
function ConnectionWizardInline({ panel, ...heading }: FrameProps) {
  const box = useRef<HTMLElement>(null)
  const titleId = useId()
  useFocusWhileOpen(box)
  // The handler is empty so that Escape closes nothing from here. Leaving is up to the close
  // button and Cancel, which both call `onClose`.
  useEscape(() => {})
  return (
    <section ref={box} className="settings-modal__inline-wizard" aria-labelledby={titleId} tabIndex={-1}>
      <header className="qm-dialog__head">
        <Heading {...heading} level={3} id={titleId} />
        <IconButton icon={X} label="Close" tooltip={undefined} onClick={panel.onClose} />
      </header>
      <ConnectionWizardPanel {...panel} />
    </section>
  )
}
