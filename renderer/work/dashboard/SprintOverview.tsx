/*
 * Sums up a sprint for the dashboard from values that the caller has already picked out. Only the
 * points are worked out here; the task count is shown as given and the sprints are merely counted.
 */
import './sprintOverview.css'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Heading } from '../../foundation/components/Heading'
import { formatSprintSummary, sumStoryPoints } from '../../model/sprintSummary'

export interface SprintOverviewProps {
  /**
   * Can also be a sprint in state `future`, which changes the label to "Next Sprint".
   */
  activeSprint?: Sprint
  activeSprintTickets: Ticket[]
  sprintTaskCount: number
  /** All tickets of the project. */
  tickets: Ticket[]
  sprints: Sprint[]
  /** What a sync is doing that may bring the first sprints. */
  syncStep?: string
}

/** The sprint that runs now or comes next, in a heading and three figures. */
export function SprintOverview({
  activeSprint,
  activeSprintTickets,
  sprintTaskCount,
  tickets,
  sprints,
  syncStep,
}: SprintOverviewProps) {
  // Without sprint tickets the points are those of the whole project: tickets of 3 and 5 points
  // then show 8, not 0.
  const points = sumStoryPoints(activeSprintTickets.length > 0 ? activeSprintTickets : tickets)
  // The sync step takes the place of the summary only while there is no sprint to describe.
  return (
    <section className="panel sprint-overview">
      <Heading
        label={activeSprint?.state === 'future' ? 'Next Sprint' : 'Active Sprint'}
        title={activeSprint?.name ?? 'No active sprint'}
        note={(!activeSprint && syncStep) || formatSprintSummary(activeSprint)}
      />
      <dl className="qm-readouts">
        <Metric label="Tasks" value={sprintTaskCount} />
        <Metric label="Points" value={points} />
        <Metric label="Sprints" value={sprints.length} />
      </dl>
    </section>
  )
}

function Metric({ label, value }: { label: string; value: number }) {
  return (
    <div className="qm-readout">
      <dt className="qm-readout__label">{label}</dt>
      <dd className="qm-readout__value">{value}</dd>
    </div>
  )
}
