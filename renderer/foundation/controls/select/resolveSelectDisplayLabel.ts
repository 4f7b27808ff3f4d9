/*
 * Finds the chosen option and the trigger's text: displayLabel, else the option's label, else the
 * placeholder.
 */
import type { SelectOption } from './useSelectMenu'

interface SelectDisplay {
  value: string | undefined
  options: readonly SelectOption[]
  /** Shown whatever is chosen. */
  displayLabel: string | undefined
  placeholder: string
}

export function resolveSelectDisplayLabel({ value, options, displayLabel, placeholder }: SelectDisplay) {
  // Undefined for a value that no option has.
  const chosen = options.find(option => option.value === value)
  return { chosen, label: displayLabel ?? chosen?.label ?? placeholder }
}
