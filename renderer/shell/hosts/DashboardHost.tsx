import '../dashboard/dashboard.css'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { dashboardTabs } from '../dashboard/dashboardTabs'
import type { ShellProps } from './ShellProps'

export function DashboardHost(props: ShellProps) {
  const { id, Content } = dashboardTabs.find(tab => tab.id === props.state.dashboardTab) ?? dashboardTabs[0]
  return (
    <section className="dashboard">
      {dashboardTabs.length > 1 && (
        <div className="bar">
          <QmTabs
            ariaLabel="Dashboard view"
            tabs={dashboardTabs}
            activeId={id}
            onSelect={props.actions.selectDashboardTab}
          />
        </div>
      )}
      <TabPanel tabKey={id} className="qm-scroll">
        <Content {...props} />
      </TabPanel>
    </section>
  )
}
