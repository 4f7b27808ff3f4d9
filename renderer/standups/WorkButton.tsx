import { Button, type ButtonProps } from '../foundation/components/Button'

/** While it works it takes no further press, but keeps the keyboard: a disabled button would lose it. */
export function WorkButton({ busy = false, disabled = false, onClick, ...props }: ButtonProps) {
  return (
    <Button
      busy={busy}
      disabled={disabled}
      aria-disabled={busy || undefined}
      onClick={busy ? undefined : onClick}
      {...props}
    />
  )
}
