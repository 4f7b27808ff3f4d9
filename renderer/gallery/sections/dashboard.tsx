import '../../work/dashboard/dashboard.css'
import { useState } from 'react'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Heading } from '../../foundation/components/Heading'
import { RiskRadarCards } from '../../insights/radar/RiskRadarCards'
import { SprintOverview } from '../../work/dashboard/SprintOverview'
import { TaskList } from '../../work/dashboard/TaskList'
import { sampleFlags } from '../sampleFlags'
import { sampleSprints } from '../sampleWork'
import { ViewStage } from '../ViewStage'

export const title = 'Dashboard'
export const order = 199

/**
 * onSyncStatusChanged returns a function that does nothing, so a caller can still call the result
 * to unsubscribe.
 */
const bridge: Partial<QuartzMillBridge> = {
  listRiskFlags: async () => sampleFlags,
  onSyncStatusChanged: () => () => {},
}
// Spreads the existing object first, so calls installed by other modules stay and just these two
// are replaced.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...bridge } })

export function Section() {
  return <ViewStage>{tickets => <Dashboard tickets={tickets} />}</ViewStage>
}

function Dashboard({ tickets }: { tickets: Ticket[] }) {
  // The optional chaining gives no selection when there are fewer than three tickets. The initial
  // value is read at mount only, so later tickets don't move the selection.
  const [selectedTicketId, setSelectedTicketId] = useState(tickets[2]?.id)
  // Without tickets there is no active sprint either, which lets the empty state reach
  // SprintOverview whole.
  const activeSprint = tickets.length > 0 ? sampleSprints[1] : undefined
  // With no active sprint both sides could be undefined and match, but that happens only when
  // tickets is empty, so planned is empty too.
  const planned = tickets.filter(({ sprint }) => sprint?.id === activeSprint?.id)
  // The slices don't overlap: places 0 to 4, 5 to 9 and 10 to 12. A shorter ticket list leaves the
  // later ones short or empty, without an error.
  const lists = [
    { label: 'My work', title: '7 open', shown: tickets.slice(0, 5) },
    { label: 'Movement', title: '12 recent', shown: tickets.slice(5, 10) },
    { label: 'Attention', title: '3 stuck', shown: tickets.slice(10, 13) },
  ]
  return (
    <div className="panels overview">
      <SprintOverview
        activeSprint={activeSprint}
        activeSprintTickets={planned}
        sprintTaskCount={planned.length || tickets.length}
        tickets={tickets}
        sprints={sampleSprints}
      />
      <RiskRadarCards
        mode="summary"
        scopeLabel="PAY · Payments Core"
        sprints={sampleSprints}
        tickets={tickets}
        onExplain={() => {}}
        onOpenRadar={() => {}}
      />
      {lists.map(({ label, title, shown }) => (
        <section key={label} className="panel">
          <header className="panel__head">
            <Heading line level={3} label={label} title={title} />
          </header>
          <TaskList
            tickets={shown}
            selectedTicketId={selectedTicketId}
            jiraConnected
            onSelectTicket={setSelectedTicketId}
          />
        </section>
      ))}
    </div>
  )
}
