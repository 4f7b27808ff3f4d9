/*
 * Draws the status filter as a menu: a "Not done" switch on top, then a tick row for each status
 * with its number of tickets. It holds no state, and the switch and the single statuses report
 * through separate callbacks, so how the two act on each other is up to the owner.
 */
import { FilterDropdown } from '../../foundation/components/FilterDropdown'
import { MenuCheckRow } from '../../foundation/components/MenuCheckRow'
import { StatusMark } from '../../foundation/components/StatusMark'
import type { BacklogStatusOption } from './model/statuses'

interface BacklogStatusDropdownProps {
  statuses: readonly BacklogStatusOption[]
  selectedStatusIds: ReadonlySet<string>
  excludeDone: boolean
  onToggle: (statusId: string) => void
  onToggleExcludeDone: () => void
  onClear: () => void
}

export function BacklogStatusDropdown({
  statuses,
  selectedStatusIds,
  excludeDone,
  onToggle,
  onToggleExcludeDone,
  onClear,
}: BacklogStatusDropdownProps) {
  // Whatever is not of the category "done" counts, "other" included: Open 2, Accepted 1, Closed 1
  // and Blocked 1 give 4.
  const notDone = statuses.reduce((sum, { category, count }) => sum + (category === 'done' ? 0 : count), 0)
  // While the switch is on, its name takes the place of the number of ticked statuses. Otherwise a
  // size of 0 becomes undefined, so no count is passed.
  return (
    <FilterDropdown
      label="Status"
      chosen={excludeDone ? 'Not done' : selectedStatusIds.size || undefined}
      clearLabel="Clear statuses"
      onClear={onClear}
    >
      <MenuCheckRow checked={excludeDone} onToggle={onToggleExcludeDone}>
        Not done
        <span className="push number muted">{notDone.toLocaleString()}</span>
      </MenuCheckRow>
      <hr className="qm-menu-rule" />
      {statuses.map(({ id, name, category, count }) => (
        <MenuCheckRow key={id} checked={selectedStatusIds.has(id)} onToggle={() => onToggle(id)}>
          <StatusMark category={category}>{name}</StatusMark>
          <span className="push number muted">{count.toLocaleString()}</span>
        </MenuCheckRow>
      ))}
    </FilterDropdown>
  )
}
