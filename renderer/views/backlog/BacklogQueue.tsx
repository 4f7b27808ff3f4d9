/*
 * Lays out the sprint queues: a toolbar with search, filters and totals, and below it one block
 * for each entry of the queue's sections, in the order they arrive. It holds no state itself.
 * Filters, collapsed sections and drag state come in through the queue object, and what the user
 * does goes back out through the callbacks in it. If there are no tickets at all, a hint about
 * Jira takes the place of both toolbar and sections.
 */
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SearchInput } from '../../foundation/components/SearchInput'
import { BacklogAssigneeDropdown } from './BacklogAssigneeDropdown'
import { BacklogQueueSection } from './BacklogQueueSection'
import { BacklogStatusDropdown } from './BacklogStatusDropdown'
import type { BacklogQueueState } from './useBacklogQueue'

interface BacklogQueueProps {
  queue: BacklogQueueState
  /** Without any ticket at all, not just without one that passes the filters. */
  empty: boolean
  jiraConnected: boolean
  selectedTicketId?: string
  onSelectTicket: (ticketId: string) => void
}

/** Sprint after sprint, then the backlog: what the team works on, in its order. */
export function BacklogQueue({
  queue,
  empty,
  jiraConnected,
  selectedTicketId,
  onSelectTicket,
}: BacklogQueueProps) {
  // Whatever isn't named here ends up in drag and is spread onto every section below. A field
  // added to the queue state therefore becomes a prop of each section, unless it is taken out here
  // as reorderMessage is.
  const { sections, filters, collapsedIds, toggleSection, reorderMessage, ...drag } = queue
  // Decided by the caller's flag and not by the sections, so filters that match nothing leave the
  // toolbar on screen, where they can be cleared again.
  if (empty)
    return (
      <EmptyState title="No backlog items yet">
        {jiraConnected
          ? 'Run Sync Jira to load sprint queues and unscheduled work.'
          : 'Connect Jira to sync backlog items.'}
      </EmptyState>
    )

  // Collapsed sections count too, since collapsedIds plays no part: sections of 5, 0 and 3 tickets
  // give 8, whichever of them are folded.
  const total = sections.reduce((sum, { tickets }) => sum + tickets.length, 0)
  const sprintCount = sections.filter(({ kind }) => kind === 'sprint').length
  return (
    <>
      {reorderMessage && <Banner tone="bad">{reorderMessage}</Banner>}
      <div className="bar backlog-toolbar">
        <SearchInput
          className="backlog-search"
          placeholder="Search backlog"
          value={filters.query}
          onChange={filters.setQuery}
        />
        <BacklogAssigneeDropdown
          assignees={filters.assignees}
          selectedAssigneeIds={filters.assigneeIds}
          onToggle={filters.toggleAssignee}
          onClear={filters.clearAssignees}
        />
        <BacklogStatusDropdown
          statuses={filters.statuses}
          selectedStatusIds={filters.statusIds}
          excludeDone={filters.excludeDone}
          onToggle={filters.toggleStatus}
          onToggleExcludeDone={filters.toggleExcludeDone}
          onClear={filters.clearStatuses}
        />
        <p className="backlog-summary">
          <span>{total.toLocaleString()} issues</span>
          <span>{sprintCount} sprints</span>
        </p>
      </div>
      <div className="backlog-sections qm-scroll">
        {sections.map(section => (
          <BacklogQueueSection
            key={section.id}
            section={section}
            collapsed={collapsedIds.has(section.id)}
            onToggle={toggleSection}
            selectedTicketId={selectedTicketId}
            onSelectTicket={onSelectTicket}
            {...drag}
          />
        ))}
      </div>
    </>
  )
}
