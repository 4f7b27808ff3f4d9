/*
 * Describes the tabs of a dashboard as data: an id that the state's `dashboardTab` can hold, a
 * label, an icon and the component to draw.
 */
import { Eye, type LucideIcon } from 'lucide-react'
import type { Host, ShellProps } from '../hosts/ShellProps'
import type { AppState } from '../state/appState'
import { overviewCards } from './overviewCards'

function Overview(props: ShellProps) {
  return (
    <div className="panels overview">
      {overviewCards.map(({ id, Card }) => (
        <Card key={id} {...props} />
      ))}
    </div>
  )
}

interface DashboardTab {
  id: AppState['dashboardTab']
  label: string
  icon: LucideIcon
  Content: Host
}

/**
 * The tuple type demands at least one entry, so `dashboardTabs[0]` is a tab and not possibly
 * undefined.
 */
export const dashboardTabs: [DashboardTab, ...DashboardTab[]] = [
  { id: 'overview', label: 'Overview', icon: Eye, Content: Overview },
]
