import { BoardMoveHost } from './BoardMoveHost'
import { CommandPaletteHost } from './CommandPaletteHost'
import type { Host } from './ShellProps'

/** What lies above the shell, each by its own condition; the last one lies on top. */
export const dialogHosts: Host[] = [BoardMoveHost, CommandPaletteHost]
