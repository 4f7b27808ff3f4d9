import { isFocusLost } from '../foundation/layers/isFocusLost'
import { rememberPlace } from '../foundation/layers/rememberPlace'
import type { AppStore } from './state/appStore'

/**
 * While workspaces are switched the page takes no input, dialogs included: what is clicked would happen to a client that
 * is on its way out. The focus then comes back to where it was.
 */
export function holdPage({ subscribe }: AppStore): () => void {
  let goBack = () => {}
  const end = subscribe(({ workspaceSwitchState }, previous) => {
    if (workspaceSwitchState === previous.workspaceSwitchState) return
    const isHeld = workspaceSwitchState === 'switching'
    const { activeElement, body } = document
    if (isHeld) goBack = rememberPlace(activeElement === body ? null : activeElement)
    body.inert = isHeld
    // The list of workspaces rests while they are switched, and takes the focus once the page is drawn anew.
    if (!isHeld && isFocusLost()) setTimeout(() => isFocusLost() && goBack())
  })
  return () => {
    end()
    document.body.inert = false
  }
}
