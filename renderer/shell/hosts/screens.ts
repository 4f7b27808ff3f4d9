import { type ViewId, viewItems } from '../views'
import { BacklogHost } from './BacklogHost'
import { BoardHost } from './BoardHost'
import { DashboardHost } from './DashboardHost'
import type { Host } from './ShellProps'

/** The views there are. Navigation, palette and shortcuts offer no other. */
export const viewHosts: Partial<Record<ViewId, Host>> = {
  dashboard: DashboardHost,
  board: BoardHost,
  backlog: BacklogHost,
}

export const offeredViews = viewItems.filter(({ id }) => viewHosts[id])

/** The assistant's rail at the right, once there is one. */
export const assistantHost = undefined as Host | undefined
