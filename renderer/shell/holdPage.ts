import type { AppStore } from './state/appStore'

/**
 * While workspaces are switched the page takes no input, dialogs included: what is clicked would happen to a client that
 * is on its way out. The focus then comes back to where it was.
 */
export function holdPage({ subscribe }: AppStore): () => void {
  let focused: Element | null = null
  const end = subscribe(({ workspaceSwitchState }, previous) => {
    if (workspaceSwitchState === previous.workspaceSwitchState) return
    const isHeld = workspaceSwitchState === 'switching'
    if (isHeld) focused = document.activeElement
    document.body.inert = isHeld
    if (!isHeld && focused instanceof HTMLElement && document.activeElement === document.body) focused.focus()
  })
  return () => {
    end()
    document.body.inert = false
  }
}
