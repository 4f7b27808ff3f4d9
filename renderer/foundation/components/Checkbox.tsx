/*
 * Wraps a native checkbox in its label, so a press on the text ticks it, and reports the new state
 * as a boolean.
 */
import type { ComponentProps, ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'onChange' | 'type'> {
  checked: boolean
  onChange: (checked: boolean) => void
  children: ReactNode
}

/**
 * `className` goes to the label; the other attributes, `checked` among them, go to the input.
 */
export function Checkbox({ onChange, className, children, ...attributes }: CheckboxProps) {
  return (
    <label className={joinClassNames('qm-check-label', className)}>
      <input
        type="checkbox"
        className="qm-check"
        onChange={event => onChange(event.target.checked)}
        {...attributes}
      />
      {children}
    </label>
  )
}
