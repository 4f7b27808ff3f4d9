/*
 * Turns the listed options into rows and marks the chosen and the highlighted one.
 */
import type { ReactNode } from 'react'
import { type SelectOptionAction, SelectOptionButton } from './SelectOptionButton'
import type { SelectField } from './useSelectField'
import type { SelectOption } from './useSelectMenu'

interface SelectOptionsProps {
  field: SelectField
  renderLeading?: (option: SelectOption) => ReactNode
  action?: SelectOptionAction
}

export function SelectOptions({ field, renderLeading, action }: SelectOptionsProps) {
  // Both marks compare objects, not values, so the field has to take them from the same option
  // objects that it lists; an equal copy would stay unmarked.
  return field.listed.map(option => (
    <SelectOptionButton
      key={option.value}
      id={field.optionId(option)}
      option={option}
      selected={option === field.chosen}
      active={option === field.activeOption}
      choose={field.choose}
      activate={field.activate}
      renderLeading={renderLeading}
      action={action}
    />
  ))
}
