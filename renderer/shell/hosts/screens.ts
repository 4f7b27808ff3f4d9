/*
 * Maps the id of a view to the component that draws it, and derives from that the list of views on
 * offer. Canvas looks up the active view in the map, and the rail draws its buttons from the list.
 */
import { type ViewId, viewItems } from '../views'
import { AnalyticsHost } from './AnalyticsHost'
import { BacklogHost } from './BacklogHost'
import { BoardHost } from './BoardHost'
import { BrainstormHost } from './BrainstormHost'
import { CodeHost } from './CodeHost'
import { DashboardHost } from './DashboardHost'
import { DocsHost } from './DocsHost'
import type { Host } from './ShellProps'
import { StandupHost } from './StandupHost'

/** The views there are. Navigation, palette and shortcuts offer no other. */
export const viewHosts: Partial<Record<ViewId, Host>> = {
  dashboard: DashboardHost,
  board: BoardHost,
  backlog: BacklogHost,
  docs: DocsHost,
  code: CodeHost,
  analytics: AnalyticsHost,
  standup: StandupHost,
  brainstorm: BrainstormHost,
}

/**
 * Keeps the order of viewItems and drops each item without a host, so no button leads to an empty
 * canvas.
 */
export const offeredViews = viewItems.filter(({ id }) => viewHosts[id])
