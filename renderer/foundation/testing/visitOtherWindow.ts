/** The page tells of a blur, but what had the keyboard has it again when the window is back. */
export function visitOtherWindow(): void {
  document.activeElement!.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
}
