/*
 * Adds a search box to the select field: the typed text narrows the options, and the narrowed list
 * goes into useSelectField, which supplies the highlight and the choosing. While the menu is
 * closed, keys arrive at the trigger and can merely open it. Once it is open, the search box
 * handles them, moving the highlight while the focus stays in the text. Closing clears the search.
 */
import { Search } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useCallback, useMemo, useState } from 'react'
import { News } from '../../components/News'
import { SelectControl } from './SelectControl'
import { SelectMenuPortal } from './SelectMenuPortal'
import { SelectOptions } from './SelectOptions'
import { type SelectProps, useSelectField } from './useSelectField'
import type { SelectOption } from './useSelectMenu'

interface SearchableSelectProps extends SelectProps {
  searchPlaceholder?: string
  renderOptionLeading?: (option: SelectOption) => ReactNode
}

/** Chooses one option of a list that is long enough to search. */
export function SearchableSelect({
  searchPlaceholder = 'Search…',
  renderOptionLeading,
  ...props
}: SearchableSelectProps) {
  const { value, options, variant, className, menuPlacement, minMenuWidth } = props
  const [query, setQuery] = useState('')
  const listed = useMemo(() => findOptions(options, query), [options, query])
  // Kept the same across renders, as it is handed on to the field hook.
  const onClose = useCallback(() => setQuery(''), [])
  const field = useSelectField({ ...props, listed, onClose })

  // The highlight returns to the chosen option whenever there are others to choose from.
  const choice = JSON.stringify([value, ...field.enabled.map(option => option.value)])
  // Comparing text rather than arrays means that a new array with the same values does not reset
  // the highlight the user has moved.
  const [shownChoice, setShownChoice] = useState(choice)
  // This runs during rendering, so the old highlight is not painted with the new list. Storing the
  // new choice first makes the condition false on the next pass, which ends the loop.
  if (field.open && choice !== shownChoice) {
    setShownChoice(choice)
    field.activateChosen()
  }

  const onTriggerKeyDown = (event: KeyboardEvent) => {
    if (field.disabled || !['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(event.key)) return
    // Otherwise Enter would also click the trigger, and a click on an open trigger closes the
    // menu.
    event.preventDefault()
    if (!field.open) field.openMenu()
  }
  const onSearchKeyDown = (event: KeyboardEvent) => {
    // Enter and Escape may still belong to a word that is being composed.
    if (event.nativeEvent.isComposing) return
    // The focus lies inside the menu that is about to vanish, so it has to go back to the trigger.
    if (event.key === 'Escape') field.closeToTrigger()
    else if (event.key === 'ArrowDown') field.moveActive(1)
    else if (event.key === 'ArrowUp') field.moveActive(-1)
    else if (event.key !== 'Enter') return
    else if (field.activeOption) field.choose(field.activeOption)
    // Reached by the handled keys alone; others return above and are typed. Enter is swallowed
    // even when nothing is highlighted, so it cannot submit a form around the control.
    event.preventDefault()
  }

  return (
    <SelectControl
      field={field}
      variant={variant}
      className={className}
      searchable
      onKeyDown={onTriggerKeyDown}
    >
      {field.open && (
        <SelectMenuPortal
          field={field}
          searchable
          placement={menuPlacement}
          minWidth={minMenuWidth ?? (variant === 'inline' ? 220 : 280)}
        >
          <div className="qm-searchable-select__search">
            <Search size={14} />
            <input
              aria-label={searchPlaceholder}
              aria-activedescendant={field.activeId}
              aria-controls={field.listboxId}
              autoComplete="off"
              placeholder={searchPlaceholder}
              spellCheck={false}
              value={query}
              onChange={event => setQuery(event.target.value)}
              onKeyDown={onSearchKeyDown}
            />
          </div>
          <div className="qm-searchable-select__options">
            <SelectOptions field={field} renderLeading={renderOptionLeading} />
            <News>{listed.length === 0 && <p className="qm-menu-note">No matches</p>}</News>
          </div>
        </SelectMenuPortal>
      )}
    </SelectControl>
  )
}

/**
 * The value is searched as well as the label, so "group/c" finds an option labelled Cleo whose
 * value is GROUP/C.
 */
function findOptions(options: readonly SelectOption[], query: string): readonly SelectOption[] {
  const wanted = query.trim().toLowerCase()
  // A blank query hands back the very same array, not a copy.
  if (!wanted) return options
  return options.filter(({ label, value }) =>
    [label, value].some(text => text.toLowerCase().includes(wanted)),
  )
}
