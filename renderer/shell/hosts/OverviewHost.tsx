/*
 * Lays out the overview: the sprint, a summary of the risk radar, three lists of tickets and the
 * queue of proposals. The state is read once at the top and the parts get the results, so the
 * cards draw on the same tickets. Selecting a ticket in any of the three lists opens its detail.
 */
import { memo } from 'react'
import { ProposalsQueue } from '../../assistant/proposals/ProposalsQueue'
import { SprintOverview } from '../../work/dashboard/SprintOverview'
import { WhoAmI } from '../../work/dashboard/WhoAmI'
import { WorkCard } from '../../work/dashboard/WorkCard'
import {
  activeSprint,
  activeSprintTickets,
  activeWorkspaceId,
  assigneeOptions,
  customersRead,
  firstSyncStep,
  inboxSections,
  openTicketId,
  preferencesOf,
  scopedSprints,
  scopedTickets,
  whoIAm,
} from '../state/derive'
import { RiskRadarHost } from './RiskRadarHost'
import type { ShellProps } from './ShellProps'

// Each step of a sync draws the page anew, but not this part: it works out figures of up to 20,000 tickets.
const Sprint = memo(SprintOverview)

/** The dashboard's first tab: a row of cards a subject, each handed just what it shows. */
export function OverviewHost({ state, actions }: ShellProps) {
  // These arrays go into the memoized `Sprint`. A copy or filter added here would be a new array
  // on each draw, and its figures would be worked out each time.
  const tickets = scopedTickets(state)
  // Serves both as the sprint's list and for the count, which falls back to all tickets in scope:
  // with 0 in the sprint and 30 in scope it is 30.
  const sprintTickets = activeSprintTickets(state)
  const { mine, recentlyChanged, stuckInProgress } = inboxSections(state)
  const { myJiraUserId = '' } = preferencesOf(state)
  // Shared by the three work cards, so that the open ticket is marked and opened in the same way
  // in each.
  const list = { selectedTicketId: openTicketId(state), onSelectTicket: actions.openTicketDetail }
  // The functions for the proposals close over the state of this draw: news is told under the
  // workspace that was active then, also when another one has become active since.
  return (
    <div className="panels overview">
      <Sprint
        activeSprint={activeSprint(state)}
        activeSprintTickets={sprintTickets}
        sprintTaskCount={sprintTickets.length || tickets.length}
        sprints={scopedSprints(state)}
        tickets={tickets}
        syncStep={firstSyncStep(state)}
      />
      <RiskRadarHost state={state} actions={actions} mode="summary" />
      <WorkCard
        label="My work"
        title={`${mine.length} open`}
        tickets={mine}
        empty={
          myJiraUserId ? 'Nothing assigned to you is open.' : 'Pick who you are to see your tickets here.'
        }
        controls={
          <WhoAmI
            people={assigneeOptions(state)}
            me={whoIAm(state)}
            myJiraUserId={myJiraUserId}
            onChange={actions.setMyJiraUser}
          />
        }
        {...list}
      />
      <WorkCard
        label="Movement"
        title={`${recentlyChanged.length} recent`}
        tickets={recentlyChanged}
        empty="No tickets changed in the last 48 hours."
        {...list}
      />
      <WorkCard
        label="Attention"
        title={`${stuckInProgress.length} stuck`}
        tooltip="Tickets in progress without a change for 3+ days"
        tickets={stuckInProgress}
        empty="Nothing has been sitting in progress for 3+ days."
        {...list}
      />
      <ProposalsQueue
        tickets={tickets}
        customersRead={ticket => customersRead(state, ticket)}
        onProposalResolved={actions.handleProposalResolved}
        onNews={news => actions.tellNews(activeWorkspaceId(state), news)}
      />
    </div>
  )
}
