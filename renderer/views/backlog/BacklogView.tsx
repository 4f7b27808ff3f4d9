/*
 * Puts the backlog screen together: a header with tools, and below it the panel with the sprint
 * queues. The queue state is made here once from the view's props and given to both the header's
 * tools and the queue. The selected tab is the only state held directly. Choosing a ticket is
 * passed straight up to the caller.
 */
import './backlog.css'
import { useState } from 'react'
import type { Sprint } from '../../../shared/jiraProjects'
import type { Ticket } from '../../../shared/jiraTickets'
import type { TeamMember } from '../../../shared/teams'
import { ViewSectionHeader } from '../../foundation/components/ViewSectionHeader'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { BacklogQueue } from './BacklogQueue'
import { BacklogTools } from './BacklogTools'
import { useBacklogQueue } from './useBacklogQueue'

/**
 * The whole object goes to useBacklogQueue, while the view itself reads just a few fields, and
 * none of those inherited from the sprint report.
 */
export interface BacklogViewProps extends SprintReportProps {
  tickets: Ticket[]
  sprints: Sprint[]
  selectedTicketId?: string
  teamMembers?: TeamMember[]
  jiraConnected: boolean
  /** What a sync is doing that may bring the first tickets. */
  syncStep?: string
  onSelectTicket: (ticketId: string) => void
  /** Takes the whole list of tickets, as Jira's new order leaves it. */
  onReorderTickets: (tickets: Ticket[]) => void
}

/** What the sprint report takes besides. */
interface SprintReportProps {
  sprintTickets: Ticket[]
  selectedSprint?: Sprint
  jiraLastSyncedAt?: string
  openRouterConnected: boolean
  selectedModelId?: string
  teamName?: string
  themeId: string
  onAskAgent: (sprint: Sprint) => void
  onSelectSprint: (sprintId: string) => void
}

/**
 * Another tab needs its id here and an entry in TABS. The panel below shows the queue whatever the
 * tab is, so its content must then be chosen by tab as well. The tab switch appears by itself once
 * TABS has two entries.
 */
type BacklogTab = 'queue'

/** The sprint report joins as the second tab. */
const TABS: readonly { id: BacklogTab; label: string }[] = [{ id: 'queue', label: 'Queue' }]

export function BacklogView(props: BacklogViewProps) {
  const [tab, setTab] = useState<BacklogTab>('queue')
  // Called here and not in the children, so that the tools in the header and the list below act on
  // the same state.
  const queue = useBacklogQueue(props)
  return (
    <section className="backlog-view">
      <ViewSectionHeader
        label="Backlog"
        title="Sprint queues"
        actions={
          <>
            {tab === 'queue' && props.tickets.length > 0 && <BacklogTools {...queue} />}
            {TABS.length > 1 && (
              <QmTabs tabs={TABS} activeId={tab} onSelect={setTab} ariaLabel="Backlog view" />
            )}
          </>
        }
      />
      <TabPanel tabKey={tab} className="backlog-view__tab">
        <BacklogQueue
          queue={queue}
          empty={props.tickets.length === 0}
          jiraConnected={props.jiraConnected}
          syncStep={props.syncStep}
          selectedTicketId={props.selectedTicketId}
          onSelectTicket={props.onSelectTicket}
        />
      </TabPanel>
    </section>
  )
}
