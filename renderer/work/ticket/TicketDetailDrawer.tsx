import type { ReactNode, RefObject } from 'react'
import { Drawer } from '../../foundation/components/Drawer'

export const defaultTicketDrawerWidth = 440
const defaultMinWidth = 400
const defaultMaxWidth = 720

interface TicketDetailDrawerProps {
  /** The main canvas. */
  anchorRef: RefObject<HTMLElement | null>
  open: boolean
  width: number
  onWidthChange: (width: number) => void
  onClose: () => void
  children: ReactNode
}

export function TicketDetailDrawer(props: TicketDetailDrawerProps) {
  return (
    <Drawer
      name="Task panel"
      closeLabel="Close task panel"
      resizeLabel="Resize task panel"
      minWidth={defaultMinWidth}
      maxWidth={defaultMaxWidth}
      {...props}
    />
  )
}
