import { getGlobalDispatcher, setGlobalDispatcher } from 'undici'
import { onTestFinished } from 'vitest'

/** Requests to outside hosts go to a stand-in on this machine until the test ends. */
export function standInFor(hosts: readonly string[], address: string): void {
  const direct = getGlobalDispatcher()
  const rerouted = direct.compose(dispatch => (options, handler) => {
    const isMeant = hosts.includes(new URL(String(options.origin)).host)
    return dispatch(isMeant ? { ...options, origin: address } : options, handler)
  })
  setGlobalDispatcher(rerouted)
  onTestFinished(() => setGlobalDispatcher(direct))
}
