import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react'
import { joinClassNames } from '../joinClassNames'
import { isFocusLost } from '../layers/isFocusLost'
import { listTabStops } from '../layers/listTabStops'
import { useDismissPopover } from '../layers/useDismissPopover'
import { useMenuEnter } from '../motion/useMenuEnter'

interface PopoverProps extends ComponentProps<'div'> {
  open: boolean
  setOpen: (open: boolean) => void
  /** The button that opens and closes it; it carries `aria-haspopup` and `aria-expanded`. */
  trigger: ReactNode
  /** Lines it up with the trigger's end instead of its start. */
  end?: boolean
}

export function Popover({ open, setOpen, trigger, end, className, ...attributes }: PopoverProps) {
  const anchor = useRef<HTMLDivElement>(null)
  const popover = useRef<HTMLDivElement>(null)
  useDismissPopover(open, setOpen, anchor)
  useMenuEnter(popover, open)

  useLayoutEffect(() => {
    if (!open || !popover.current) return
    listTabStops(popover.current)[0]?.focus({ preventScroll: true })
    return () => {
      // The choice that closed it has gone with it.
      if (isFocusLost()) anchor.current?.querySelector<HTMLElement>('button')?.focus({ preventScroll: true })
    }
  }, [open])

  return (
    <div ref={anchor} className="qm-anchor">
      {trigger}
      {open && (
        <div
          ref={popover}
          className={joinClassNames('qm-popover', end && 'qm-popover--end', className)}
          {...attributes}
        />
      )}
    </div>
  )
}
