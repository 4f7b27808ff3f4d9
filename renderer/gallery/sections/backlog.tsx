/*
 * Shows the backlog with its sprint report at the ticket counts that ViewStage supplies. The
 * backlog and the report each hold their own selected ticket, so choosing a row in one leaves the
 * other alone.
 */
import { useMemo, useState } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { SprintView } from '../../insights/sprint/SprintView'
import { saveSprintAiReport } from '../../model/sprintAiReport'
import { BacklogView } from '../../work/backlog/BacklogView'
import { TaskRow } from '../../work/dashboard/TaskRow'
import { sampleReport } from '../sampleInsights'
import { sampleSprints } from '../sampleWork'
import { ViewStage } from '../ViewStage'

export const title = 'Backlog'
export const order = 201

// Stored while the module loads, so the report is there before SprintView first renders. The id
// has to match the one sampleWork builds for sprint 42, which is the sprint selected at the start.
saveSprintAiReport('sprint-42', sampleReport)

export function Section() {
  // The key makes React mount a new Backlog when the number of tickets changes. Otherwise the
  // selection would stay on a ticket of the former list.
  return <ViewStage>{tickets => <Backlog key={tickets.length} tickets={tickets} />}</ViewStage>
}

function SprintReport({ tickets }: { tickets: Ticket[] }) {
  const [sprintId, setSprintId] = useState(sampleSprints[1]?.id)
  const [selectedTicketId, setSelectedTicketId] = useState<string>()
  // The hook may sit inside the returned element because this return is reached on every render.
  // It keeps the filtered array the same until the tickets or the sprint change.
  return (
    <SprintView
      sprints={sampleSprints}
      selectedSprint={sampleSprints.find(({ id }) => id === sprintId)}
      tickets={useMemo(() => tickets.filter(({ sprint }) => sprint?.id === sprintId), [tickets, sprintId])}
      TicketRow={TaskRow}
      selectedTicketId={selectedTicketId}
      openRouterConnected
      themeId="void"
      teamName="Payments"
      jiraLastSyncedAt={new Date().toISOString()}
      onAskAgent={() => {}}
      onSelectSprint={setSprintId}
      onSelectTicket={setSelectedTicketId}
    />
  )
}

/** Without a back end a dropped row fails, and shows how that is said. */
function Backlog({ tickets }: { tickets: Ticket[] }) {
  // Opens with the second ticket selected, or with none if there are fewer than two.
  const [selectedTicketId, setSelectedTicketId] = useState(tickets[1]?.id)
  return (
    <BacklogView
      tickets={tickets}
      sprints={sampleSprints}
      selectedTicketId={selectedTicketId}
      jiraConnected
      sprintReport={<SprintReport tickets={tickets} />}
      onSelectTicket={setSelectedTicketId}
      onReorderTickets={() => {}}
      onTakePerson={() => {}}
    />
  )
}
