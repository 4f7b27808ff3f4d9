import type { AppActions } from './actions'

interface Shortcut {
  key: string
  /** Without it, Shift makes no difference. */
  shift?: true
  run: keyof { [Name in keyof AppActions as AppActions[Name] extends () => unknown ? Name : never]: true }
}

/** With Cmd or Ctrl, and from anywhere in the page, fields included. */
const shortcuts: Shortcut[] = [
  { key: 'w', shift: true, run: 'cycleWorkspace' },
  { key: 'k', run: 'openCommandPalette' },
  { key: 'j', run: 'toggleAgentRail' },
]

export function installShortcuts(actions: AppActions): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (!(event.metaKey || event.ctrlKey) || event.altKey) return
    const shortcut = shortcuts.find(
      ({ key, shift }) => key === event.key.toLowerCase() && (!shift || event.shiftKey),
    )
    if (!shortcut) return
    event.preventDefault()
    if (!document.body.inert) void actions[shortcut.run]()
  }
  window.addEventListener('keydown', onKeyDown)
  return () => window.removeEventListener('keydown', onKeyDown)
}
