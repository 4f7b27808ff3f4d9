/*
 * Draws a row of buttons with the active mode marked as pressed, and leaves the choice itself to
 * the caller.
 */
import { Button } from '../../foundation/components/Button'

interface ModeSwitchProps<Id extends string> {
  ariaLabel: string
  modes: readonly { id: Id; label: string }[]
  active: Id
  onSelect: (id: Id) => void
}

/**
 * Id is inferred from the caller, so onSelect hands back its own union instead of any string.
 */
export function ModeSwitch<Id extends string>({ ariaLabel, modes, active, onSelect }: ModeSwitchProps<Id>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set can't stand in a line
    <div className="mode-switch" role="group" aria-label={ariaLabel}>
      {modes.map(({ id, label }) => (
        <Button key={id} small look="ghost" aria-pressed={id === active} onClick={() => onSelect(id)}>
          {label}
        </Button>
      ))}
    </div>
  )
}
