/*
 * Puts an input into a labelled field and reports the typed string instead of the event.
 */
import type { ComponentProps } from 'react'
import { Field } from '../../foundation/components/Field'

interface WizardFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string
  note?: string
  onChange: (value: string) => void
}

/**
 * `attributes` is spread last, so a `className` from the caller replaces 'qm-input'.
 */
export function WizardField({ label, note, onChange, ...attributes }: WizardFieldProps) {
  return (
    <Field label={label} note={note}>
      <input className="qm-input" onChange={event => onChange(event.target.value)} {...attributes} />
    </Field>
  )
}
