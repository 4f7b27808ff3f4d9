/*
 * Gives the dashboard its two tabs and keeps the chosen one in the shell's state.
 */
import { Eye, TriangleAlert } from 'lucide-react'
import { DashboardView } from '../../work/dashboard/DashboardView'
import { OverviewHost } from './OverviewHost'
import { RiskRadarHost } from './RiskRadarHost'
import type { ShellProps } from './ShellProps'

/**
 * The radar here gets no `mode`, unlike the summary inside the overview, so it offers no way to
 * open itself.
 */
export function DashboardHost(props: ShellProps) {
  return (
    <DashboardView
      activeTabId={props.state.dashboardTab}
      onSelectTab={props.actions.selectDashboardTab}
      tabs={[
        { id: 'overview', label: 'Overview', icon: Eye, content: <OverviewHost {...props} /> },
        { id: 'risk', label: 'Risk Radar', icon: TriangleAlert, content: <RiskRadarHost {...props} /> },
      ]}
    />
  )
}
