import type { AppActions } from './actions'
import type { AppState } from './state/appState'
import type { AppStore } from './state/appStore'

interface Shortcut {
  key: string
  /** Set when Shift must be pressed as well. In all other shortcuts Shift makes no difference. */
  shift?: true
  run: keyof { [Name in keyof AppActions as AppActions[Name] extends () => unknown ? Name : never]: true }
}

/** All shortcuts are pressed with Cmd or Ctrl, and work anywhere in the page, fields included. */
const shortcuts: Shortcut[] = [
  { key: 'w', shift: true, run: 'cycleWorkspace' },
  { key: 'k', run: 'openCommandPalette' },
  { key: 'j', run: 'toggleAgentRail' },
]

/** The settings and a new task give way to what is chosen in the palette. Behind any other dialog nobody would see it. */
function isPaletteOfUse({ settingsModalOpen, newTaskDialogOpen }: AppState): boolean {
  return settingsModalOpen || newTaskDialogOpen || !document.querySelector('[role="dialog"]')
}

export function installShortcuts({ get }: AppStore, actions: AppActions): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (!(event.metaKey || event.ctrlKey) || event.altKey) return
    const shortcut = shortcuts.find(
      ({ key, shift }) => key === event.key.toLowerCase() && (!shift || event.shiftKey),
    )
    if (!shortcut) return
    event.preventDefault()
    // Each of them could lead away from a standup, and nothing leads back into one.
    if (document.body.inert || get().standupPresentationActive) return
    if (shortcut.run !== 'openCommandPalette' || isPaletteOfUse(get())) void actions[shortcut.run]()
  }
  window.addEventListener('keydown', onKeyDown)
  return () => window.removeEventListener('keydown', onKeyDown)
}
