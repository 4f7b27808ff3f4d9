import { getGlobalDispatcher, setGlobalDispatcher } from 'undici'

/**
 * Loaded into the application's process before its own code: requests to the hosts named in TEST_HOSTS, a
 * record from host to address, go to stand-ins on this machine.
 */
const standIns = JSON.parse(process.env.TEST_HOSTS ?? '{}')

const reroute = dispatch => (options, handler) => {
  const origin = standIns[new URL(options.origin).host] ?? options.origin
  return dispatch({ ...options, origin }, handler)
}

setGlobalDispatcher(getGlobalDispatcher().compose(reroute))
