import { BoardMoveHost } from './BoardMoveHost'
import { CommandPaletteHost } from './CommandPaletteHost'
import { ConnectionWizardHost } from './ConnectionWizardHost'
import { NewTaskHost } from './NewTaskHost'
import { SettingsHost } from './SettingsHost'
import type { ShellProps } from './ShellProps'

/** What lies above the shell. Each shows by a condition of its own, and covers those before it. */
export function Dialogs(props: ShellProps) {
  return (
    <>
      <ConnectionWizardHost {...props} />
      <SettingsHost {...props} />
      <BoardMoveHost {...props} />
      <NewTaskHost {...props} />
      <CommandPaletteHost {...props} />
    </>
  )
}
