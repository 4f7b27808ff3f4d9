/*
 * Lets the user tick several options in a searchable popover and reports the choice as a list of
 * values. The caller owns the value; this component keeps just the open state and the search text.
 * Clicks on rows go through toggle, and both toggle and the button that selects all end in report,
 * which brings the list into its shortest form before onChange. An empty list stands for
 * everything in both directions, so it is expanded for the ticks and collapsed again on the way
 * out.
 */
import { ChevronDown, Search } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { News } from '../components/News'
import { joinClassNames } from '../joinClassNames'
import { useDismissPopover } from '../layers/useDismissPopover'
import { useMenuEnter } from '../motion/useMenuEnter'

interface MultiSelectOption {
  value: string
  label: string
  disabled?: boolean
}

interface MultiSelectProps {
  /** Nothing chosen means everything, so a list that holds every enabled option is reported as an empty one. */
  value: readonly string[]
  options: readonly MultiSelectOption[]
  onChange: (value: string[]) => void
  /** Stands on the trigger when everything is chosen. */
  allLabel: string
  disabled?: boolean
  /** Inline where the value reads as part of the page. */
  variant?: 'default' | 'inline'
  minMenuWidth?: number
  placeholder?: string
}

export function MultiSelect({
  value,
  options,
  onChange,
  allLabel,
  disabled = false,
  variant,
  minMenuWidth = 260,
  placeholder = 'Select...',
}: MultiSelectProps) {
  const root = useRef<HTMLDivElement>(null)
  const menu = useRef<HTMLDivElement>(null)
  const search = useRef<HTMLInputElement>(null)
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')

  const enabled = options.filter(option => !option.disabled).map(option => option.value)
  // Unticking one row of "everything" needs the full list to remove it from: with a, b and c
  // enabled and an empty value, toggling b reports a and c. Entries without an enabled option get
  // no tick here.
  const chosen = value.length === 0 ? enabled : value.filter(entry => enabled.includes(entry))
  // Without the first check, a list whose options are all disabled would compare 0 with 0 and show
  // every row ticked.
  const allChosen = enabled.length > 0 && chosen.length === enabled.length

  const report = (proposed: readonly string[]) => {
    // Duplicates and entries that are gone or disabled must go first, as the next line compares
    // lengths alone.
    const next = [...new Set(proposed)].filter(entry => enabled.includes(entry))
    // Unticking the last row also yields an empty list, so the choice jumps back to everything.
    onChange(next.length === enabled.length ? [] : next)
  }
  const toggle = (entry: string) =>
    report(chosen.includes(entry) ? chosen.filter(other => other !== entry) : [...chosen, entry])
  // The search text goes with the menu, so the next opening lists all options again.
  const close = () => {
    setOpen(false)
    setQuery('')
  }

  useDismissPopover(open, close, root)
  useMenuEnter(menu, open)
  useLayoutEffect(() => {
    // The input exists only while the menu is open, so the focus can move there no earlier than
    // after that render.
    if (open) search.current?.focus({ preventScroll: true })
  }, [open])

  const wanted = query.trim().toLowerCase()
  const shown = options.filter(({ label }) => label.toLowerCase().includes(wanted))
  return (
    <div
      ref={root}
      className={joinClassNames('qm-multiselect', variant === 'inline' && 'qm-multiselect--inline')}
    >
      <button
        type="button"
        className="qm-multiselect__trigger"
        aria-expanded={open}
        disabled={disabled || options.length === 0}
        onClick={open ? close : () => setOpen(true)}
      >
        <span className="qm-multiselect__value cut">{describe(value, options, allLabel) ?? placeholder}</span>
        <ChevronDown size={variant === 'inline' ? 13 : 15} className="qm-multiselect__chevron" />
      </button>
      {open && (
        <div
          ref={menu}
          className="qm-popover qm-multiselect__menu"
          role="menu"
          style={{ minWidth: minMenuWidth }}
        >
          <div className="qm-multiselect__actions">
            <button type="button" className="qm-btn qm-btn--small qm-btn--ghost" onClick={() => report([])}>
              Select all
            </button>
          </div>
          <div className="qm-multiselect__search">
            <Search size={14} />
            <input
              ref={search}
              aria-label="Search..."
              placeholder="Search..."
              spellCheck={false}
              value={query}
              onChange={event => setQuery(event.target.value)}
            />
          </div>
          <div className="qm-multiselect__options">
            {shown.map(option => (
              <button
                key={option.value}
                type="button"
                role="menuitemcheckbox"
                aria-checked={allChosen || chosen.includes(option.value)}
                className="qm-multiselect__option"
                disabled={option.disabled}
                onClick={() => toggle(option.value)}
              >
                <span className="qm-check" />
                <span className="qm-multiselect__option-label cut">{option.label}</span>
              </button>
            ))}
            <News>{shown.length === 0 && <p className="qm-menu-note">No matches</p>}</News>
          </div>
        </div>
      )}
    </div>
  )
}

/** Counts what the caller chose, also entries that no option has any more. */
function describe(value: readonly string[], options: readonly MultiSelectOption[], allLabel: string) {
  // Undefined lets the trigger fall back to the placeholder.
  if (options.length === 0) return undefined
  if (value.length === 0 || value.length === options.length) return allLabel
  // A single entry that no option has falls through to "1 selected".
  const only = value.length === 1 && options.find(option => option.value === value[0])
  return only ? only.label : `${value.length} selected`
}
