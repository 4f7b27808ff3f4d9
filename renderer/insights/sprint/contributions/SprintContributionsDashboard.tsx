/*
 * Turns a sprint's tickets into a contribution report and shows it as a chart, cards per
 * contributor and a list of open items, with the AI report panel beside them. The report is built
 * once per set of inputs; the search and the two selects then narrow a second, filtered report.
 * Only the cards use that filtered one. The chart, the filter options, the open items and the AI
 * panel keep to the whole report.
 */
import './contributions.css'
import { useMemo, useState } from 'react'
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../../shared/teams/teams'
import { Avatar } from '../../../foundation/components/Avatar'
import { Heading } from '../../../foundation/components/Heading'
import { SearchInput } from '../../../foundation/components/SearchInput'
import { Select } from '../../../foundation/controls/select/Select'
import { Meter } from '../../Meter'
import {
  buildSprintContributionReport,
  type SprintContributionReport,
  UNATTRIBUTED,
} from '../model/contributionReport'
import {
  filterSprintContributionReport,
  listContributionCategories,
  listContributionOutcomes,
} from '../model/filterContributions'
import type { SprintAiReport } from '../useSprintAiReport'
import { AiReportPanel } from './AiReportPanel'
import { ContributorCard } from './ContributorCard'

/**
 * Limits only the chart, which takes the first ten in the report's order. With 14 contributors the
 * chart's head says 14 above ten bars, and the cards aren't limited.
 */
const MOST_IN_CHART = 10

/**
 * Props that the component doesn't take out by name are passed on to `AiReportPanel` through
 * `...ai`. One that is added here for the dashboard itself has to be named there, or it goes to
 * the panel too.
 */
export interface SprintContributionsDashboardProps {
  sprint?: Sprint
  tickets: readonly Ticket[]
  /**
   * Tickets that are no longer in `tickets` but still count for the sprint: the report is built
   * with this number, and it is added to the panel's `ticketCount`.
   */
  movedOnCount: number
  teamMembers?: TeamMember[]
  teamName?: string
  themeId: string
  openRouterConnected: boolean
  report: SprintAiReport
  onGenerateAiSummary: (contributions: SprintContributionReport) => void
}

/** Who did what in a sprint, beside the report that the assistant writes of it. */
export function SprintContributionsDashboard({
  sprint,
  tickets,
  movedOnCount,
  teamMembers,
  teamName,
  ...ai
}: SprintContributionsDashboardProps) {
  // An empty string stands for no restriction and is also the value of the "All" options. The
  // three share one object, so each handler spreads the others to keep them.
  const [filters, setFilters] = useState({ query: '', category: '', outcome: '' })
  // Typing in the search renders again without rebuilding the report. That holds only while the
  // parent passes the same `tickets` and `teamMembers` arrays; a new array with the same content
  // counts as a change.
  const contributions = useMemo(
    () => buildSprintContributionReport(sprint, tickets, movedOnCount, teamMembers),
    [sprint, tickets, movedOnCount, teamMembers],
  )
  // Kept apart from `contributions` on purpose of the selects: their options come from the whole
  // report, so picking one category doesn't remove the others from the list.
  const shown = filterSprintContributionReport(contributions, filters)
  const { contributors, openItems } = contributions
  // The full length of the bars, so that with 8 and 4 tickets the second is measured as 4 of 8.
  // Without contributors this is -Infinity, which reaches no `Meter` because there are no bars to
  // draw then.
  const most = Math.max(...contributors.map(contributor => contributor.tickets.length))
  // Without a team name there is no note at all; without members only their count is dropped. A
  // team Core of four gives "Team: Core · 4 members".
  const team = teamName && `Team: ${teamName}${teamMembers?.length ? ` · ${teamMembers.length} members` : ''}`
  return (
    <div className="contributions">
      <div className="contributions__main">
        <div className="contributions__page qm-scroll">
          <header className="contributions__head">
            <Heading
              line
              level={3}
              label="Sprint Contributions"
              title={contributions.sprintName}
              note={team}
            />
            <p className="contributions__summary cut">{contributions.executiveSummary}</p>
          </header>
          <div className="bar">
            <SearchInput
              placeholder="Search contributor or ticket"
              className="contributions__search"
              value={filters.query}
              onChange={query => setFilters({ ...filters, query })}
            />
            <Select
              ariaLabel="Category"
              className="contributions__filter"
              options={optionsOf('All categories', listContributionCategories(contributions))}
              value={filters.category}
              onChange={category => setFilters({ ...filters, category })}
            />
            <Select
              ariaLabel="Outcome"
              className="contributions__filter"
              options={optionsOf('All outcomes', listContributionOutcomes(contributions))}
              value={filters.outcome}
              onChange={outcome => setFilters({ ...filters, outcome })}
            />
          </div>
          <section className="contributions__part" aria-label="Tickets by contributor">
            <header className="panel__head">
              <h4>Tickets by contributor</h4>
              <span className="muted">{contributors.length}</span>
            </header>
            {contributors.slice(0, MOST_IN_CHART).map(({ id, displayName, avatarUrl, tickets: own }) => (
              <div key={id} className="qm-row contributions__bar">
                <Avatar name={id === UNATTRIBUTED ? undefined : displayName} url={avatarUrl} />
                <span className="contributions__name cut">{displayName}</span>
                <Meter value={own.length} most={most} least={6} />
                <span className="contributions__count number">{own.length}</span>
              </div>
            ))}
          </section>
          {shown.contributors.map(contributor => (
            <ContributorCard key={contributor.id} contributor={contributor} />
          ))}
          {shown.contributors.length === 0 && (
            <p className="contributions__part contributions__note muted">
              No contributor cards match the current filters.
            </p>
          )}
          <section className="contributions__part" aria-label="Open items">
            <header className="panel__head">
              <h4>Open items</h4>
            </header>
            <ul className="contributions__note">
              {(openItems.length > 0
                ? openItems
                : ['No major attribution or cache gaps detected for this sprint.']
              ).map(item => (
                <li key={item}>{item}</li>
              ))}
            </ul>
          </section>
        </div>
      </div>
      <AiReportPanel contributions={contributions} ticketCount={tickets.length + movedOnCount} {...ai} />
    </div>
  )
}

/**
 * Puts the "All" choice first, with the empty value that the filters start from. The other values
 * serve as their own labels.
 */
function optionsOf(allLabel: string, values: readonly string[]) {
  return [{ value: '', label: allLabel }, ...values.map(value => ({ value, label: value }))]
}
