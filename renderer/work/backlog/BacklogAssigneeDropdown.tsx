/*
 * Draws the assignee filter as a menu with a tick row for each entry it is given. It holds no
 * state: the ticks come from the set of chosen ids, and a toggle only reports an id, so the owner
 * has to pass a changed set before a tick moves.
 */
import { Avatar } from '../../foundation/components/Avatar'
import { FilterDropdown } from '../../foundation/components/FilterDropdown'
import { MenuCheckRow } from '../../foundation/components/MenuCheckRow'
import { type AssigneeEntry, UNASSIGNED_ASSIGNEE_ID } from '../../model/assignees'

interface BacklogAssigneeDropdownProps {
  assignees: readonly AssigneeEntry[]
  selectedAssigneeIds: ReadonlySet<string>
  onToggle: (assigneeId: string) => void
  onClear: () => void
}

export function BacklogAssigneeDropdown({
  assignees,
  selectedAssigneeIds,
  onToggle,
  onClear,
}: BacklogAssigneeDropdownProps) {
  // An empty set has size 0, which turns into undefined, so the dropdown gets no count at all
  // instead of a 0. The entry for unassigned tickets gives Avatar no name, yet its displayName
  // still stands beside it.
  return (
    <FilterDropdown
      label="Assignee"
      chosen={selectedAssigneeIds.size || undefined}
      clearLabel="Clear assignees"
      onClear={onClear}
    >
      {assignees.map(({ id, displayName, avatarUrl }) => (
        <MenuCheckRow key={id} checked={selectedAssigneeIds.has(id)} onToggle={() => onToggle(id)}>
          <Avatar name={id === UNASSIGNED_ASSIGNEE_ID ? undefined : displayName} url={avatarUrl} />
          <span className="cut">{displayName}</span>
        </MenuCheckRow>
      ))}
    </FilterDropdown>
  )
}
