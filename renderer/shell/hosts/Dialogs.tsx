import { BoardMoveHost } from './BoardMoveHost'
import { CommandPaletteHost } from './CommandPaletteHost'
import type { ShellProps } from './ShellProps'

/** What lies above the shell. Each shows by a condition of its own, and covers those before it. */
export function Dialogs(props: ShellProps) {
  return (
    <>
      <BoardMoveHost {...props} />
      <CommandPaletteHost {...props} />
    </>
  )
}
