/*
 * Puts the queue's totals next to its search field and its two filter menus. All of it hangs on
 * the one state from useBacklogQueue: each control shows a value from filters and calls a function
 * of filters, and the totals are worked out from sections on each draw.
 */
import { SearchInput } from '../../foundation/components/SearchInput'
import { countOf } from '../../model/countOf'
import { BacklogAssigneeDropdown } from './BacklogAssigneeDropdown'
import { BacklogStatusDropdown } from './BacklogStatusDropdown'
import type { BacklogQueueState } from './useBacklogQueue'

/** What narrows the queue, and how much of it is left. */
export function BacklogTools({ sections, filters }: Pick<BacklogQueueState, 'sections' | 'filters'>) {
  // Adds up the tickets of every section passed in, without asking whether it is folded. An empty
  // sprint and a backlog of four give "4 issues" and "1 sprint".
  const total = sections.reduce((sum, { tickets }) => sum + tickets.length, 0)
  // The backlog is a section too but no sprint, so it is left out; a sprint without tickets
  // counts.
  const sprintCount = sections.filter(({ kind }) => kind === 'sprint').length
  return (
    <div className="bar__tools backlog-tools">
      <p className="backlog-summary">
        <span>{countOf(total, 'issue')}</span>
        <span>{countOf(sprintCount, 'sprint')}</span>
      </p>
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
    </div>
  )
}
