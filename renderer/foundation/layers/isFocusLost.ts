/**
 * Whether the keyboard is nowhere, since the element that had it has left the page or was disabled. What is `leaving` the
 * page just now counts as gone.
 */
export function isFocusLost(leaving?: Element | null): boolean {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || leaving?.contains(activeElement) === true
}
