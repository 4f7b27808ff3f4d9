/*
 * Shows the content of one tab, with a tab bar above it only if there is more than one to choose
 * from.
 */
import './dashboard.css'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'

interface DashboardTab<Id> {
  id: Id
  label: string
  icon: LucideIcon
  content: ReactNode
}

interface DashboardViewProps<Id extends string> {
  /**
   * The tuple type demands at least one tab, which makes `tabs[0]` a sound fallback below.
   */
  tabs: readonly [DashboardTab<Id>, ...DashboardTab<Id>[]]
  activeTabId: Id
  onSelectTab: (tabId: Id) => void
}

export function DashboardView<Id extends string>({ tabs, activeTabId, onSelectTab }: DashboardViewProps<Id>) {
  // Taking the id from the tab found keeps bar and panel in step when `activeTabId` matches none.
  const { id, content } = tabs.find(tab => tab.id === activeTabId) ?? tabs[0]
  return (
    <section className="dashboard">
      {tabs.length > 1 && (
        <div className="bar">
          <QmTabs ariaLabel="Dashboard view" tabs={tabs} activeId={id} onSelect={onSelectTab} />
        </div>
      )}
      <TabPanel tabKey={id} className="qm-scroll">
        {content}
      </TabPanel>
    </section>
  )
}
