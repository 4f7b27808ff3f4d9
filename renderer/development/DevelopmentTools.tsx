import { createContext, type ReactNode, use } from 'react'
import { createPortal } from 'react-dom'

/** The place beside the tabs. It is null until it is in the page, and undefined where there are no tabs. */
export const ToolsPlace = createContext<HTMLElement | null | undefined>(undefined)

/** The tools of the tab that is shown. They stand beside the tabs, or in a bar of their own where there are none. */
export function DevelopmentTools({ children }: { children: ReactNode }) {
  const place = use(ToolsPlace)
  if (place === undefined) return <div className="bar bar__tools development-tools">{children}</div>
  return place && createPortal(children, place)
}
