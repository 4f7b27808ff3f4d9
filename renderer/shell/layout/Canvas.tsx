import { useLayoutEffect, useRef } from 'react'
import { Spinner } from '../../foundation/components/Spinner'
import { useFocusOnward } from '../../foundation/layers/useFocusOnward'
import { staggerIn } from '../../foundation/motion/presets'
import { showInPlace } from '../../foundation/motion/showInPlace'
import { HeaderActionsHost } from '../hosts/HeaderActionsHost'
import { OnboardingHost } from '../hosts/OnboardingHost'
import type { ShellProps } from '../hosts/ShellProps'
import { viewHosts } from '../hosts/screens'
import { TicketDrawerHost } from '../hosts/TicketDrawerHost'
import { GlobalHeader } from '../rail/GlobalHeader'
import { activeWorkspaceId, workspaceNeedsSetup } from '../state/derive'
import { viewItems } from '../views'
import { ShellBanners } from './ShellBanners'
import { ViewBoundary } from './ViewBoundary'

export function Canvas(props: ShellProps) {
  const {
    activeView,
    standupPresentationActive: presenting,
    ticketDrawerOpen,
    workspaceSwitchState,
  } = props.state
  const switching = workspaceSwitchState === 'switching'
  const canvas = useRef<HTMLElement>(null)
  const body = useRef<HTMLDivElement>(null)

  useFocusOnward(body, activeView)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each view enters when it is opened
  useLayoutEffect(() => {
    const blocks = [...(body.current?.children ?? [])] as HTMLElement[]
    const motion = staggerIn(blocks)
    return () => {
      motion.cancel()
      showInPlace(blocks)
    }
  }, [activeView])

  const view = viewItems.find(({ id }) => id === activeView)
  const Content = workspaceNeedsSetup(props.state) ? OnboardingHost : viewHosts[activeView]
  return (
    <main ref={canvas} className="canvas" data-ticket-open={ticketDrawerOpen || undefined}>
      {switching && (
        <div className="canvas__switching" role="status">
          <Spinner size={20} />
          Switching workspace…
        </div>
      )}
      {/* It lies behind the open ticket, for the keyboard too. */}
      <div className="canvas__page" inert={ticketDrawerOpen && !presenting}>
        {!presenting && view && (
          <GlobalHeader
            icon={view.icon}
            title={view.label}
            subtitle={view.subtitle}
            actions={<HeaderActionsHost {...props} />}
          />
        )}
        {!presenting && <ShellBanners key={activeWorkspaceId(props.state)} {...props} />}
        <div ref={body} className="canvas__body">
          {/* What was typed or said in a view is one workspace's own. */}
          <ViewBoundary key={`${activeWorkspaceId(props.state)} ${activeView}`}>
            {Content && <Content {...props} />}
          </ViewBoundary>
        </div>
      </div>
      <TicketDrawerHost anchorRef={canvas} {...props} />
    </main>
  )
}
