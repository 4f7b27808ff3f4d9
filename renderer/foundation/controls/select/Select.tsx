/*
 * Joins the parts of a plain dropdown: useSelectField holds the state, SelectControl draws the
 * trigger, and the portal with its options is rendered just while the menu is open. The focus
 * stays on the trigger, whose key handler moves the highlight and chooses. Beyond the options, a
 * menu can offer a button in each row and further actions at the bottom.
 */
import { Fragment, type ReactNode } from 'react'
import { handleSelectTriggerKeyDown } from './handleSelectTriggerKeyDown'
import { SelectControl } from './SelectControl'
import { SelectMenuPortal } from './SelectMenuPortal'
import type { SelectOptionAction } from './SelectOptionButton'
import { SelectOptions } from './SelectOptions'
import { type SelectProps, useSelectField } from './useSelectField'
import type { SelectOption } from './useSelectMenu'

/** Something else that the menu offers, below its options. */
interface SelectFooterAction {
  label: string
  icon: ReactNode
  disabled?: boolean
  onSelect: () => void
}

interface PlainSelectProps extends SelectProps {
  leadingIcon?: ReactNode
  renderOptionLeading?: (option: SelectOption) => ReactNode
  optionAction?: SelectOptionAction
  footerAction?: SelectFooterAction
  /**
   * These come above the single footerAction. Labels serve as React keys, so they must differ
   * across both.
   */
  footerActions?: readonly SelectFooterAction[]
}

/** Chooses one option of a short list. */
export function Select({
  leadingIcon,
  renderOptionLeading,
  optionAction,
  footerAction,
  footerActions = [],
  ...props
}: PlainSelectProps) {
  const field = useSelectField(props)
  const { variant, className, menuPlacement, minMenuWidth } = props
  // Without closesMenu the action is passed on as it is, and the menu stays open after it.
  const action = optionAction?.closesMenu
    ? {
        ...optionAction,
        onAction(chosen: string) {
          // Closing comes first, so the focus is back on the trigger before the action runs and
          // can move it elsewhere. The other way round, closing would pull the focus out of
          // whatever the action opened.
          field.closeToTrigger()
          optionAction.onAction(chosen)
        },
      }
    : optionAction
  return (
    <SelectControl
      field={field}
      variant={variant}
      className={className}
      leadingIcon={leadingIcon}
      onKeyDown={event => handleSelectTriggerKeyDown(event, field)}
    >
      {field.open && (
        <SelectMenuPortal
          field={field}
          placement={menuPlacement}
          minWidth={minMenuWidth ?? (variant === 'inline' ? 160 : 0)}
        >
          <SelectOptions field={field} renderLeading={renderOptionLeading} action={action} />
          {[...footerActions, ...(footerAction ? [footerAction] : [])].map(action => (
            <Fragment key={action.label}>
              <hr className="qm-menu-rule" />
              <button
                type="button"
                className="qm-select__footer-action"
                disabled={action.disabled}
                onClick={() => {
                  // The same order as for the row actions, for the same reason.
                  field.closeToTrigger()
                  action.onSelect()
                }}
              >
                {action.icon}
                {action.label}
              </button>
            </Fragment>
          ))}
        </SelectMenuPortal>
      )}
    </SelectControl>
  )
}
