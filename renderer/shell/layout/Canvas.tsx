/*
 * Draws the middle of the page: the header, the banners, the active view and the ticket drawer
 * over them. The state decides which parts are there, and a standup presentation leaves only the
 * view itself. When the active view changes, the blocks of the new one enter with a motion, and
 * the key on the boundary makes a new view for each pair of workspace and view id.
 */
import { useLayoutEffect, useRef } from 'react'
import { Spinner } from '../../foundation/components/Spinner'
import { useFocusAfterSwitch } from '../../foundation/layers/useFocusAfterSwitch'
import { staggerIn } from '../../foundation/motion/presets'
import { showInPlace } from '../../foundation/motion/showInPlace'
import { useIsTold } from '../../foundation/useIsTold'
import { HeaderActionsHost } from '../hosts/HeaderActionsHost'
import { OnboardingHost } from '../hosts/OnboardingHost'
import type { ShellProps } from '../hosts/ShellProps'
import { viewHosts } from '../hosts/screens'
import { TicketDrawerHost } from '../hosts/TicketDrawerHost'
import { GlobalHeader } from '../rail/GlobalHeader'
import { readyRoot, workspaceNeedsSetup } from '../state/derive'
import { viewItems } from '../views'
import { ShellBanners } from './ShellBanners'
import { ViewBoundary } from './ViewBoundary'
import { WorkspaceNews } from './WorkspaceNews'

export function Canvas(props: ShellProps) {
  const {
    activeView,
    appNotice,
    standupPresentationActive: presenting,
    ticketDrawerOpen,
    workspaceSwitchState,
  } = props.state
  const switching = workspaceSwitchState === 'switching'
  // Undefined until the root is ready. The key of the view changes when the workspace arrives, say
  // from "undefined board" to "w1 board", so the view is mounted anew then.
  const workspace = readyRoot(props.state)?.activeWorkspace
  // Held above both places that draw the notice. If each of them kept it, a notice that moves to
  // the opened ticket or back would count as new there.
  const isNoticeTold = useIsTold(appNotice)
  const canvas = useRef<HTMLElement>(null)
  const body = useRef<HTMLDivElement>(null)

  useFocusAfterSwitch(body, activeView)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each view enters when it is opened
  useLayoutEffect(() => {
    // A copy taken as the view opens, so the cleanup handles the same blocks that were set in
    // motion, whatever the body holds by then.
    const blocks = [...(body.current?.children ?? [])] as HTMLElement[]
    const motion = staggerIn(blocks)
    return () => {
      // The motion is cancelled before the blocks are put in place, so that it can't move them
      // again afterwards.
      motion.cancel()
      showInPlace(blocks)
    }
  }, [activeView])

  // An id that isn't among viewItems gives no header.
  const view = viewItems.find(({ id }) => id === activeView)
  // Setup goes before any view: while the workspace needs it, onboarding is drawn whatever
  // activeView says. For a view without a host Content is undefined, and the body stays empty.
  const Content = workspaceNeedsSetup(props.state) ? OnboardingHost : viewHosts[activeView]
  return (
    <main ref={canvas} className="canvas" data-ticket-open={ticketDrawerOpen || undefined}>
      {switching && (
        <div className="canvas__switching" role="status">
          <Spinner size={20} />
          Switching workspace…
        </div>
      )}
      {workspace && <WorkspaceNews workspace={workspace} switching={switching} />}
      {/* The page lies behind the open ticket, where the keyboard can't reach it either. */}
      <div className="canvas__page" inert={ticketDrawerOpen && !presenting}>
        {!presenting && view && (
          <GlobalHeader
            icon={view.icon}
            title={view.label}
            subtitle={view.subtitle}
            actions={<HeaderActionsHost {...props} />}
          />
        )}
        {!presenting && <ShellBanners key={workspace?.id} {...props} isNoticeTold={isNoticeTold} />}
        <div ref={body} className="canvas__body">
          {/* Each workspace gets a view of its own, so that nothing typed in one shows in another. */}
          <ViewBoundary key={`${workspace?.id} ${activeView}`}>
            {Content && <Content {...props} />}
          </ViewBoundary>
        </div>
      </div>
      <TicketDrawerHost anchorRef={canvas} {...props} isNoticeTold={isNoticeTold} />
    </main>
  )
}
