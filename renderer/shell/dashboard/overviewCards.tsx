/*
 * Builds the cards of an overview as a list of components that all take the shell's state and
 * actions. Each card derives its own tickets from the state when it is drawn, so the caller needs
 * to know nothing but the list. Three of them are the same `WorkCard` filled from different parts
 * of `inboxSections`.
 */
import { Select } from '../../foundation/controls/select/Select'
import { SprintOverview } from '../../views/dashboard/SprintOverview'
import type { Host, ShellProps } from '../hosts/ShellProps'
import {
  activeSprint,
  activeSprintTickets,
  assigneeOptions,
  inboxSections,
  preferencesOf,
  scopedSprints,
  scopedTickets,
} from '../state/derive'
import { WorkCard } from './WorkCard'

function SprintCard({ state }: ShellProps) {
  const tickets = scopedTickets(state)
  // An empty sprint, or none, falls back to all tickets in scope for the count: 0 sprint tickets
  // and 12 in scope give 12, while 5 sprint tickets give 5.
  const sprintTickets = activeSprintTickets(state)
  return (
    <SprintOverview
      activeSprint={activeSprint(state)}
      activeSprintTickets={sprintTickets}
      sprintTaskCount={sprintTickets.length || tickets.length}
      sprints={scopedSprints(state)}
      tickets={tickets}
    />
  )
}

function MyWorkCard({ state, actions }: ShellProps) {
  const { mine } = inboxSections(state)
  const { myJiraUserId = '' } = preferencesOf(state)
  // The select stores the user's id and shows the name, so two people with the same name remain
  // separate choices.
  const people = assigneeOptions(state).map(({ id, displayName }) => ({ value: id, label: displayName }))
  // The choice holds for the workspace: in a space without tickets of theirs, people still are who they are.
  const me = state.tickets.find(({ assignee }) => assignee && assignee.id === myJiraUserId)?.assignee
  // `displayLabel` comes from a ticket of the chosen person, so it reads "Who am I?" also for a
  // stored id that no ticket in the workspace carries.
  return (
    <WorkCard
      label="My work"
      title={`${mine.length} open`}
      tickets={mine}
      empty={myJiraUserId ? 'Nothing assigned to you is open.' : 'Pick who you are to see your tickets here.'}
      controls={
        <Select
          variant="inline"
          className="push"
          ariaLabel="Who am I?"
          minMenuWidth={220}
          placeholder="Who am I?"
          displayLabel={me?.displayName ?? 'Who am I?'}
          value={myJiraUserId}
          options={[{ value: '', label: 'Not set' }, ...people]}
          onChange={actions.setMyJiraUser}
        />
      }
      state={state}
      actions={actions}
    />
  )
}

function MovementCard(props: ShellProps) {
  // The whole section is counted in the title and passed on as it is, so the number and the list
  // can't differ.
  const { recentlyChanged } = inboxSections(props.state)
  return (
    <WorkCard
      label="Movement"
      title={`${recentlyChanged.length} recent`}
      tickets={recentlyChanged}
      empty="No tickets changed in the last 48 hours."
      {...props}
    />
  )
}

function AttentionCard(props: ShellProps) {
  const { stuckInProgress } = inboxSections(props.state)
  return (
    <WorkCard
      label="Attention"
      title={`${stuckInProgress.length} stuck`}
      tickets={stuckInProgress}
      empty="Nothing has been sitting in progress for 3+ days."
      {...props}
    />
  )
}

/** The parts of the overview, in their order. */
export const overviewCards: { id: string; Card: Host }[] = [
  { id: 'sprint', Card: SprintCard },
  { id: 'my-work', Card: MyWorkCard },
  { id: 'movement', Card: MovementCard },
  { id: 'attention', Card: AttentionCard },
]
