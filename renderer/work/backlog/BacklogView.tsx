/*
 * Shows the backlog page with two tabs, the queue and a sprint report that the owner supplies. The
 * queue's state is created here, above the tabs, so it outlives a visit to the report, during
 * which the queue isn't drawn. The tools in the header and the rows in the panel share that state,
 * so a filter set in one shows in the other.
 */
import './backlog.css'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../shared/teams/teams'
import { ViewSectionHeader } from '../../foundation/components/ViewSectionHeader'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { BacklogQueue } from './BacklogQueue'
import { BacklogTools } from './BacklogTools'
import { useBacklogQueue } from './useBacklogQueue'

export interface BacklogViewProps {
  tickets: Ticket[]
  sprints: Sprint[]
  selectedTicketId?: string
  /** The person whose tickets another screen wants to see here. */
  person?: { id: string }
  /** Called once that person's tickets are shown. */
  onTakePerson: () => void
  teamMembers?: TeamMember[]
  jiraConnected: boolean
  /** What a sync is doing that may bring the first tickets. */
  syncStep?: string
  /** What the second tab shows. */
  sprintReport: ReactNode
  onSelectTicket: (ticketId: string) => void
  /** Takes all tickets, in the order that Jira has now. */
  onReorderTickets: (tickets: Ticket[]) => void
}

type BacklogTab = 'queue' | 'sprint'

const TABS: readonly { id: BacklogTab; label: string }[] = [
  { id: 'queue', label: 'Queue' },
  { id: 'sprint', label: 'Sprint Report' },
]

export function BacklogView(props: BacklogViewProps) {
  const [tab, setTab] = useState<BacklogTab>('queue')
  const queue = useBacklogQueue(props)
  const { person, onTakePerson } = props
  // An effect event sees the newest queue and onTakePerson without being a dependency. As
  // dependencies, they could make the effect run again after any draw and put the filter back over
  // what the user has chosen since. Tab and filter change in the same update.
  const show = useEffectEvent((id: string) => {
    setTab('queue')
    queue.filters.showAssignee(id)
    onTakePerson()
  })
  // Compares person by identity: a new object with the same id asks again, while undefined does
  // nothing. The owner should therefore keep the object stable between draws.
  useEffect(() => {
    if (person) show(person.id)
  }, [person])
  // The tools depend on all tickets, not on those left by the filters. When a search finds nothing
  // they stay, so that it can be undone.
  return (
    <section className="backlog-view">
      <ViewSectionHeader
        label="Backlog"
        title={tab === 'queue' ? 'Sprint queues' : 'Sprint report'}
        actions={
          <>
            {tab === 'queue' && props.tickets.length > 0 && <BacklogTools {...queue} />}
            <QmTabs tabs={TABS} activeId={tab} onSelect={setTab} ariaLabel="Backlog view" />
          </>
        }
      />
      <TabPanel tabKey={tab} className="backlog-view__tab">
        {tab === 'sprint' && props.sprintReport}
        {tab === 'queue' && (
          <BacklogQueue
            queue={queue}
            empty={props.tickets.length === 0}
            jiraConnected={props.jiraConnected}
            syncStep={props.syncStep}
            selectedTicketId={props.selectedTicketId}
            onSelectTicket={props.onSelectTicket}
          />
        )}
      </TabPanel>
    </section>
  )
}
