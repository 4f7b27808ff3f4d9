import type { LucideIcon } from 'lucide-react'
import { type ComponentProps, useImperativeHandle } from 'react'
import { joinClassNames } from '../joinClassNames'
import { useFocusThroughWork } from '../useFocusThroughWork'
import { Spinner } from './Spinner'

export interface ButtonProps extends ComponentProps<'button'> {
  look?: 'primary' | 'danger' | 'ghost'
  /** For buttons that stand in rows. */
  small?: boolean
  icon?: LucideIcon
  /** Turns a spinner in place of the icon and, unless `disabled` says otherwise, takes no further clicks. */
  busy?: boolean
  tooltip?: string
}

export function Button({
  look,
  small,
  icon: Icon,
  busy = false,
  tooltip,
  type = 'button',
  disabled = busy,
  className,
  children,
  ref,
  ...attributes
}: ButtonProps) {
  const button = useFocusThroughWork(busy)
  useImperativeHandle(ref, () => button.current!)
  return (
    <button
      ref={button}
      type={type}
      disabled={disabled}
      data-tooltip={tooltip}
      className={joinClassNames('qm-btn', look && `qm-btn--${look}`, small && 'qm-btn--small', className)}
      {...attributes}
    >
      {busy ? <Spinner /> : Icon && <Icon />}
      {children}
    </button>
  )
}
