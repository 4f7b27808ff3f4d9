/*
 * Wraps Button for an icon without text: the props type refuses children and a separate
 * aria-label, so the required label is the one source of the name, and the remaining props pass
 * straight through.
 */
import type { LucideIcon } from 'lucide-react'
import { joinClassNames } from '../joinClassNames'
import { Button, type ButtonProps } from './Button'

interface IconButtonProps extends Omit<ButtonProps, 'children' | 'aria-label'> {
  icon: LucideIcon
  /** Its accessible name, and its tooltip unless that says more. */
  label: string
}

export function IconButton({ label, look = 'ghost', tooltip = label, className, ...rest }: IconButtonProps) {
  return (
    <Button
      aria-label={label}
      look={look}
      tooltip={tooltip}
      className={joinClassNames('qm-btn--icon', className)}
      {...rest}
    />
  )
}
