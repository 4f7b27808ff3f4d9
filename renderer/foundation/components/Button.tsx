import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames'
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
  ...attributes
}: ButtonProps) {
  return (
    <button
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
