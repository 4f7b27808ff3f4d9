import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, MouseEvent } from 'react'
import { joinClassNames } from '../joinClassNames'
import { Spinner } from './Spinner'

export interface ButtonProps extends ComponentProps<'button'> {
  look?: 'primary' | 'danger' | 'ghost'
  /** For buttons that stand in rows. */
  small?: boolean
  icon?: LucideIcon
  /**
   * Turns a spinner in place of the icon and takes no further press, whatever `disabled` says. It keeps the keyboard,
   * which a disabled button would lose.
   */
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
  disabled,
  onClick,
  className,
  children,
  ...attributes
}: ButtonProps) {
  return (
    <button
      type={type}
      disabled={disabled && !busy}
      aria-disabled={busy || undefined}
      onClick={busy ? ignore : onClick}
      data-tooltip={tooltip}
      className={joinClassNames('qm-btn', look && `qm-btn--${look}`, small && 'qm-btn--small', className)}
      {...attributes}
    >
      {busy ? <Spinner /> : Icon && <Icon />}
      {children}
    </button>
  )
}

/** Neither its form nor what it stands in hears of the press. */
function ignore(event: MouseEvent): void {
  event.preventDefault()
  event.stopPropagation()
}
