import { useState } from 'react'
import type { Ticket } from '../../../shared/jiraTickets'
import { BacklogView } from '../../views/backlog/BacklogView'
import { sampleSprints } from '../sampleWork'
import { ViewStage } from '../ViewStage'

export const title = 'Backlog'
export const order = 201

export function Section() {
  return <ViewStage>{tickets => <Backlog key={tickets.length} tickets={tickets} />}</ViewStage>
}

/** Without a back end a dropped row fails, and shows how that is said. */
function Backlog({ tickets }: { tickets: Ticket[] }) {
  const [selectedTicketId, setSelectedTicketId] = useState(tickets[1]?.id)
  return (
    <BacklogView
      tickets={tickets}
      sprints={sampleSprints}
      sprintTickets={[]}
      selectedTicketId={selectedTicketId}
      jiraConnected
      openRouterConnected={false}
      themeId="void"
      onSelectTicket={setSelectedTicketId}
      onReorderTickets={() => {}}
      onAskAgent={() => {}}
      onSelectSprint={() => {}}
    />
  )
}
