import { useId } from 'react'
import { resolveSelectDisplayLabel } from './resolveSelectDisplayLabel'
import { type SelectOption, useSelectMenu } from './useSelectMenu'

/** What callers hand to every control that chooses one option. */
export interface SelectProps {
  value?: string
  onChange: (value: string) => void
  options: readonly SelectOption[]
  disabled?: boolean
  /** The options are still to come. */
  busy?: boolean
  placeholder?: string
  className?: string
  id?: string
  /** The accessible name, where no label belongs to the control. */
  ariaLabel?: string
  /** Stands on the trigger in place of the chosen option's label. */
  displayLabel?: string
  /** Inline where the value reads as part of the page. */
  variant?: 'default' | 'inline'
  menuPlacement?: 'bottom' | 'top'
  /** In pixels; the menu is never narrower than its trigger. */
  minMenuWidth?: number
}

interface SelectFieldInputs extends SelectProps {
  /** What the menu lists, when that is not every option. */
  listed?: readonly SelectOption[]
  onClose?: () => void
}

export type SelectField = ReturnType<typeof useSelectField>

export function useSelectField({
  value,
  onChange,
  options,
  listed = options,
  disabled = false,
  busy = false,
  placeholder = 'Select…',
  id,
  ariaLabel,
  displayLabel,
  onClose,
}: SelectFieldInputs) {
  const ownId = useId()
  const controlId = id ?? ownId
  const menu = useSelectMenu({ value, onChange, options: listed, disabled: disabled || busy, onClose })
  // `aria-owns` takes a list of these names with blanks between them, so none may hold a blank.
  const optionId = (option: SelectOption) => `${controlId}-option-${option.value.replaceAll(/\s/g, '%20')}`
  return {
    ...menu,
    disabled: disabled && !busy,
    busy,
    listed,
    ...resolveSelectDisplayLabel({ value, options, displayLabel, placeholder }),
    controlId,
    ariaLabel,
    listboxId: `${controlId}-listbox`,
    optionId,
    activeId: menu.activeOption && optionId(menu.activeOption),
  }
}
