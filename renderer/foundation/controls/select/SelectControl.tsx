/*
 * Draws the trigger of a select and places the menu, passed as children, after it. The state comes
 * from the field; the key handler comes from the caller, because a plain list and a searched one
 * treat keys differently. Clicking toggles the menu.
 */
import { ChevronDown } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import { Spinner } from '../../components/Spinner'
import { joinClassNames } from '../../joinClassNames'
import type { SelectField, SelectProps } from './useSelectField'

interface SelectControlProps extends Pick<SelectProps, 'variant' | 'className'> {
  field: SelectField
  /**
   * Set when a search box holds the focus while the menu is open. The trigger then leaves it to
   * that box to name the highlighted option.
   */
  searchable?: boolean
  leadingIcon?: ReactNode
  onKeyDown: (event: KeyboardEvent) => void
  /** The menu, while it is open. */
  children: ReactNode
}

/**
 * A disabled field disables the button itself. A busy one just sets aria-disabled and trades the
 * chevron for a spinner, so the button can keep the focus.
 */
export function SelectControl({
  field,
  variant,
  className,
  searchable,
  leadingIcon,
  onKeyDown,
  children,
}: SelectControlProps) {
  const inline = variant === 'inline'
  return (
    <div
      className={joinClassNames(
        'qm-select',
        searchable && 'qm-searchable-select',
        inline && 'qm-select--inline',
        field.open && 'qm-select--open',
        field.disabled && 'qm-select--disabled',
        className,
      )}
    >
      <button
        ref={field.triggerRef}
        type="button"
        id={field.controlId}
        // A button with a label would be read out without its value.
        role="combobox"
        className="qm-select__trigger"
        aria-label={field.ariaLabel}
        aria-activedescendant={searchable ? undefined : field.activeId}
        aria-controls={field.listboxId}
        aria-expanded={field.open}
        aria-haspopup="listbox"
        disabled={field.disabled}
        aria-disabled={field.busy || undefined}
        onClick={field.open ? field.close : field.openMenu}
        onKeyDown={onKeyDown}
      >
        {leadingIcon}
        <span
          className={joinClassNames('qm-select__value cut', !field.chosen && 'qm-select__value--placeholder')}
        >
          {field.label}
        </span>
        {field.busy ? (
          <Spinner size={inline ? 13 : 15} />
        ) : (
          <ChevronDown size={inline ? 13 : 15} className="qm-select__chevron" />
        )}
      </button>
      {children}
    </div>
  )
}
