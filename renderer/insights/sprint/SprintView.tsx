/*
 * Shows one sprint: a bar to choose it and sum it up, and below it either its tickets or the
 * contributions to it. The caller owns the choice of sprint and ticket and is told of changes
 * through callbacks; only the open tab is kept here. The report's hook runs in this component,
 * above the tabs, and passes its state and its trigger down to the contributions.
 */
import './sprint.css'
import { Sparkles } from 'lucide-react'
import { type ComponentType, useState } from 'react'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../shared/teams/teams'
import { EmptyState } from '../../foundation/components/EmptyState'
import { IconButton } from '../../foundation/components/IconButton'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { Select } from '../../foundation/controls/select/Select'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { countOf } from '../../model/countOf'
import { describeFreshness } from '../../model/describeFreshness'
import { formatSprintSummary } from '../../model/sprintSummary'
import { SprintContributionsDashboard } from './contributions/SprintContributionsDashboard'
import { SprintTickets } from './SprintTickets'
import { useSprintAiReport } from './useSprintAiReport'

/**
 * The literal ids make up the type of the tab state. A new tab also needs a branch in the panel
 * below, which shows the contributions for any id but "tickets".
 */
const SPRINT_TABS = [
  { id: 'tickets', label: 'Tickets' },
  { id: 'contributions', label: 'Contributions' },
] as const

/** How other screens show a ticket in a list. */
export type TicketRow = ComponentType<{
  ticket: Ticket
  /** The heading that the row stands under. A status of the same name needn't be repeated in the row. */
  group?: string
  selected: boolean
  onSelect: () => void
}>

export interface SprintViewProps {
  sprints: readonly Sprint[]
  /**
   * Without one the bar says "No sprint selected" and the button for the assistant is left out, as
   * that callback needs a sprint.
   */
  selectedSprint?: Sprint
  /** The tickets of the selected sprint. */
  tickets: readonly Ticket[]
  /** How many further tickets moved on from the sprint when it ended. */
  movedOnCount?: number
  TicketRow: TicketRow
  selectedTicketId?: string
  openRouterConnected: boolean
  selectedModelId?: string
  teamMembers?: TeamMember[]
  teamName?: string
  themeId: string
  jiraLastSyncedAt?: string
  /**
   * The button to ask about the sprint is drawn only when this is given.
   */
  onAskAgent?: (sprint: Sprint) => void
  onSelectSprint: (sprintId: string) => void
  onSelectTicket: (ticketId: string) => void
}

/** The report on one sprint: its tickets, and who did what. */
export function SprintView(props: SprintViewProps) {
  const { sprints, selectedSprint: sprint, tickets, movedOnCount = 0, onAskAgent } = props
  // Stays as it is when another sprint is chosen, and starts at the tickets whenever the view is
  // mounted anew.
  const [tab, setTab] = useState<(typeof SPRINT_TABS)[number]['id']>('tickets')
  // Has to stand before the early return: React needs the same hooks on each render, and the list
  // of sprints can be empty at first and filled later.
  const { report, generateSprintAiSummary } = useSprintAiReport({ ...props, sprint })
  if (sprints.length === 0)
    return (
      <EmptyState title="No Jira sprints yet">
        Select Jira projects and run Sync Jira to load active and future sprints.
      </EmptyState>
    )
  // Judged against the clock on each render; the bar mentions it only when the data is stale.
  const freshness = describeFreshness(props.jiraLastSyncedAt, Date.now())
  return (
    <section className="sprint-view">
      <div className="bar">
        <Select
          ariaLabel="Sprint"
          className="sprint-view__choice"
          placeholder="Select sprint"
          options={sprints.map(option => ({ value: option.id, label: describeSprint(option) }))}
          displayLabel={sprint && `${sprint.name} · ${sprint.state}`}
          value={sprint?.id}
          minMenuWidth={360}
          onChange={props.onSelectSprint}
        />
        <p className="sprint-view__meta">
          <span className="cut">{sprint ? formatSprintSummary(sprint) : 'No sprint selected'}</span>
          <span>{countOf(tickets.length, 'task')}</span>
          {movedOnCount > 0 && <span>{movedOnCount.toLocaleString()} moved on</span>}
          {freshness.stale && (
            <span data-tone="warn" data-tooltip="Run Jira sync to refresh sprint data">
              Jira {freshness.label}
            </span>
          )}
        </p>
        <QmTabs ariaLabel="Sprint view" tabs={SPRINT_TABS} activeId={tab} onSelect={setTab} />
        {sprint && onAskAgent && (
          <IconButton icon={Sparkles} label="Ask AI about this sprint" onClick={() => onAskAgent(sprint)} />
        )}
      </div>
      <TabPanel tabKey={tab} className="sprint-view__tab">
        {tab === 'tickets' ? (
          <SprintTickets {...props} />
        ) : (
          <SprintContributionsDashboard
            sprint={sprint}
            tickets={tickets}
            movedOnCount={movedOnCount}
            teamMembers={props.teamMembers}
            teamName={props.teamName}
            themeId={props.themeId}
            openRouterConnected={props.openRouterConnected}
            report={report}
            onGenerateAiSummary={contributions => void generateSprintAiSummary(contributions)}
          />
        )}
      </TabPanel>
    </section>
  )
}

/**
 * Names a sprint in the menu. One without dates reads "PAY Sprint 42 · active"; a start or an end
 * alone is enough to add the summary after another dot.
 */
function describeSprint(sprint: Sprint): string {
  const { name, state, startsAt, endsAt } = sprint
  const summary = startsAt || endsAt ? ` · ${formatSprintSummary(sprint)}` : ''
  return `${name} · ${state}${summary}`
}
