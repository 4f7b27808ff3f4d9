/*
 * Draws the side rail in one of two forms, wide with labels or collapsed to icons with tooltips.
 * The form follows railCollapsed in the state. Expanding sets it at once, while collapsing first
 * lets the items play their exit and sets it afterwards. Two hooks below carry this: one times the
 * exit, the other hands the focus from one toggle to the other.
 */
import { PanelLeftClose, PanelLeftOpen, Search, Settings } from 'lucide-react'
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { IconButton } from '../../foundation/components/IconButton'
import { QuartzMillLogo } from '../../foundation/components/QuartzMillLogo'
import { joinClassNames } from '../../foundation/joinClassNames'
import { staggerNavOut } from '../../foundation/motion/presets'
import { useNavStaggerIn } from '../../foundation/motion/useNavStaggerIn'
import { nameShortcut } from '../../foundation/nameShortcut'
import { RailStatusHost } from '../hosts/RailStatusHost'
import type { ShellProps } from '../hosts/ShellProps'
import { offeredViews } from '../hosts/screens'
import { WorkspaceSwitcherHost } from '../hosts/WorkspaceSwitcherHost'

/**
 * In milliseconds: the longest that collapsing waits for the exit motion.
 */
const LONGEST_EXIT = 600

export function Rail(props: ShellProps) {
  const { state, actions } = props
  const { railCollapsed: collapsed } = state
  const nav = useRef<HTMLElement>(null)
  // The state is set only after the exit, so the items still have their wide form while they
  // leave.
  const collapse = useCollapse(nav, () => actions.setRailCollapsed(true))
  useNavStaggerIn(nav, !collapsed)
  const toggle = useToggleFocus(collapsed)

  // Used in both forms, in the title bar or under the expand button, but only one of them is drawn
  // at a time.
  const search = (
    <IconButton
      icon={Search}
      label="Search tasks, docs, commands"
      tooltip={`Search (${nameShortcut('K')})`}
      onClick={actions.openCommandPalette}
    />
  )
  // Collapsed items have no text, so the label moves to aria-label and the tooltip; without it a
  // button would have no name for a screen reader. The code view is opened at its repositories
  // through openCode, the other views through navigate.
  return (
    <aside
      className={joinClassNames('rail', collapsed && 'rail--collapsed')}
      data-tooltip-side={collapsed ? 'right' : undefined}
    >
      <div className="rail__titlebar">
        {!collapsed && (
          <>
            <QuartzMillLogo className="titlebar-logo" />
            {search}
          </>
        )}
      </div>
      {collapsed ? (
        <>
          <IconButton
            ref={toggle}
            icon={PanelLeftOpen}
            label="Expand sidebar"
            onClick={() => actions.setRailCollapsed(false)}
          />
          {search}
        </>
      ) : (
        <WorkspaceSwitcherHost {...props} />
      )}
      <nav ref={nav} className="rail__nav" aria-label="Primary views">
        {offeredViews.map(({ id, label, icon: Icon }) => (
          <button
            key={id}
            type="button"
            className="qm-nav-item"
            aria-current={id === state.activeView ? 'page' : undefined}
            aria-label={collapsed ? label : undefined}
            data-tooltip={collapsed ? label : undefined}
            onClick={() => (id === 'code' ? actions.openCode('repositories') : actions.navigate(id))}
          >
            <Icon />
            {!collapsed && label}
          </button>
        ))}
      </nav>
      <div className="rail__foot">
        <RailStatusHost {...props} />
        {collapsed ? (
          <IconButton icon={Settings} label="Settings" onClick={() => actions.openSettings()} />
        ) : (
          <div className="rail__settings">
            <button type="button" className="qm-nav-item" onClick={() => actions.openSettings()}>
              <Settings />
              Settings
            </button>
            <IconButton ref={toggle} icon={PanelLeftClose} label="Collapse sidebar" onClick={collapse} />
          </div>
        )}
      </div>
    </aside>
  )
}

/** Each form of the rail has a toggle of its own: the focus goes from the one that leaves to the other. */
function useToggleFocus(collapsed: boolean): RefObject<HTMLButtonElement | null> {
  // Both toggles are given this ref. Only one is mounted at a time, so after a change it holds the
  // new one.
  const toggle = useRef<HTMLButtonElement>(null)
  // The form drawn last. It starts equal to collapsed, so the rail doesn't grab the focus when the
  // page is first drawn.
  const shown = useRef(collapsed)
  useLayoutEffect(() => {
    // On collapsing, shown is still false while collapsed is true, so the expand button, already
    // in the ref, gets the focus. The next line then sets shown to true, ready for the way back.
    if (shown.current !== collapsed) toggle.current?.focus()
    shown.current = collapsed
  }, [collapsed])
  return toggle
}

/** The rail narrows once its items have left, and in any case soon. */
function useCollapse(nav: RefObject<HTMLElement | null>, onLeft: () => void): () => void {
  // A ref and not a state, because a second click must see it at once, before any new render.
  const leaving = useRef(false)
  return async () => {
    if (leaving.current) return
    leaving.current = true
    // Without a nav the list is empty, and the rail still goes on to narrow.
    const exit = staggerNavOut([...(nav.current?.children ?? [])] as HTMLElement[])
    // Whichever is first: an exit of 200 ms lets the rail narrow after 200 ms, one that doesn't
    // end lets it narrow after 600 ms.
    await Promise.race([exit.finished, new Promise(resolve => setTimeout(resolve, LONGEST_EXIT))])
    // The hook lives on while the rail is collapsed. Without this reset the rail could be
    // collapsed only once.
    leaving.current = false
    onLeft()
  }
}
