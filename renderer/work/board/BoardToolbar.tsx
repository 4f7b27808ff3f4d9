/*
 * Draws the board's filter controls: a row of people to toggle, a search field and the priority
 * menu. The parent holds all the filter values and gets each change through a callback, so the
 * controls show only what is passed back in. The toolbar's one own piece is a reference to the
 * search input, used to return the focus after clearing.
 */
import { X } from 'lucide-react'
import { useRef } from 'react'
import { Avatar } from '../../foundation/components/Avatar'
import { IconButton } from '../../foundation/components/IconButton'
import { SearchInput } from '../../foundation/components/SearchInput'
import { type AssigneeEntry, UNASSIGNED_ASSIGNEE_ID } from '../../model/assignees'
import { BoardFilterMenu } from './BoardFilterMenu'

/**
 * The sets are read-only here. A toggle passes just the id, and the parent decides whether that
 * adds or removes it.
 */
interface BoardToolbarProps {
  assignees: readonly AssigneeEntry[]
  selectedAssigneeIds: ReadonlySet<string>
  selectedPriorityIds: ReadonlySet<string>
  query: string
  onToggleAssignee: (assigneeId: string) => void
  onTogglePriority: (priorityId: string) => void
  onClearPriorities: () => void
  onSearchChange: (query: string) => void
}

export function BoardToolbar({
  assignees,
  selectedAssigneeIds,
  selectedPriorityIds,
  query,
  onToggleAssignee,
  onTogglePriority,
  onClearPriorities,
  onSearchChange,
}: BoardToolbarProps) {
  // Needed for the focus alone; the text itself comes from the query prop.
  const search = useRef<HTMLInputElement>(null)
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would name a form's fields */}
      <div className="assignee-filter" role="group" aria-label="Filter by assignee">
        {assignees.map(({ id, displayName, avatarUrl }) => {
          const chosen = selectedAssigneeIds.has(id)
          // The label names what a click will do, while aria-pressed tells the present state. The
          // entry for unassigned tickets gives its avatar no name, but keeps its display name in
          // the label and tooltip.
          return (
            <button
              key={id}
              type="button"
              className="assignee-filter__person"
              aria-pressed={chosen}
              aria-label={`${chosen ? 'Remove' : 'Add'} ${displayName} filter`}
              data-tooltip={displayName}
              onClick={() => onToggleAssignee(id)}
            >
              <Avatar name={id === UNASSIGNED_ASSIGNEE_ID ? undefined : displayName} url={avatarUrl} />
            </button>
          )
        })}
      </div>
      <SearchInput
        ref={search}
        className="board-search"
        aria-label="Search tasks by keyword or ticket number"
        placeholder="Search keyword or ticket…"
        value={query}
        onChange={onSearchChange}
      >
        {query && (
          <IconButton
            icon={X}
            label="Clear search"
            small
            onClick={() => {
              // An empty query removes this very button, and the keyboard focus would be lost with
              // it. Moving the focus to the input lets the user type the next search at once.
              onSearchChange('')
              search.current?.focus()
            }}
          />
        )}
      </SearchInput>
      <BoardFilterMenu
        selectedPriorityIds={selectedPriorityIds}
        onTogglePriority={onTogglePriority}
        onClearFilters={onClearPriorities}
      />
    </>
  )
}
