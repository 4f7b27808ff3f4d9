import { Check } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { WorkspaceIcon } from '../../components/WorkspaceIcon'
import { joinClassNames } from '../../joinClassNames'
import type { SelectOption } from './useSelectMenu'

/** A second thing that can be done with an option, by a button in its row. */
export interface SelectOptionAction {
  icon: ReactNode
  /** The button's name and tooltip. */
  getLabel: (option: SelectOption) => string
  onAction: (value: string) => void
  /** Set when the action opens something that the menu would cover. */
  closesMenu?: boolean
}

interface SelectOptionButtonProps {
  id: string
  option: SelectOption
  selected: boolean
  active: boolean
  choose: (option: SelectOption) => void
  activate: (option: SelectOption) => void
  renderLeading?: (option: SelectOption) => ReactNode
  action?: SelectOptionAction
}

/** Drawn again only when it changes itself: the highlight passes through lists of hundreds of people. */
export const SelectOptionButton = memo(function SelectOptionButton({
  id,
  option,
  selected,
  active,
  choose,
  activate,
  renderLeading,
  action,
}: SelectOptionButtonProps) {
  const button = (
    <button
      type="button"
      id={id}
      role="option"
      aria-selected={selected}
      disabled={option.disabled}
      tabIndex={-1}
      className={joinClassNames(
        'qm-select__option',
        selected && 'qm-select__option--selected',
        active && 'qm-select__option--active',
      )}
      onClick={() => choose(option)}
      // Not on entering: a list that scrolls under a resting mouse would take the highlight from the keys.
      onMouseMove={() => {
        if (!active) activate(option)
      }}
    >
      {selected ? (
        <Check size={14} className="qm-select__option-check" />
      ) : (
        <span className="qm-select__option-check" />
      )}
      {renderLeading?.(option)}
      {option.iconId && <WorkspaceIcon icon={option.iconId} size={15} />}
      <span className="qm-select__option-label cut">{option.label}</span>
    </button>
  )
  if (!action) return button
  const label = action.getLabel(option)
  return (
    <div className={joinClassNames('qm-select__option-row', active && 'qm-select__option-row--active')}>
      {button}
      <button
        type="button"
        className="qm-select__option-action"
        aria-label={label}
        data-tooltip={label}
        disabled={option.disabled}
        onClick={event => {
          event.stopPropagation()
          action.onAction(option.value)
        }}
      >
        {action.icon}
      </button>
    </div>
  )
})
