/*
 * Draws the dropdown with which the board is filtered by priority. The chosen ids live in the
 * parent: a row reports its id to be toggled, and clearing is one callback for the whole set.
 */
import { ListFilter } from 'lucide-react'
import { FilterDropdown } from '../../foundation/components/FilterDropdown'
import { MenuCheckRow } from '../../foundation/components/MenuCheckRow'
import { boardPriorityFilterOptions } from '../../model/priorities'

interface BoardFilterMenuProps {
  selectedPriorityIds: ReadonlySet<string>
  onTogglePriority: (priorityId: string) => void
  onClearFilters: () => void
}

export function BoardFilterMenu({
  selectedPriorityIds,
  onTogglePriority,
  onClearFilters,
}: BoardFilterMenuProps) {
  // An empty set passes undefined rather than 0 as the chosen count, while two ticked priorities
  // pass 2.
  return (
    <FilterDropdown
      label="Filter"
      title="Priority"
      icon={ListFilter}
      chosen={selectedPriorityIds.size || undefined}
      clearLabel="Clear filters"
      onClear={onClearFilters}
      closeOnClear
      end
    >
      {boardPriorityFilterOptions.map(({ id, label }) => (
        <MenuCheckRow key={id} checked={selectedPriorityIds.has(id)} onToggle={() => onTogglePriority(id)}>
          <span className="board-filter__swatch" data-tone={id} />
          {label}
        </MenuCheckRow>
      ))}
    </FilterDropdown>
  )
}
