import { useCallback, useLayoutEffect, useRef } from 'react'

/**
 * One function for as long as the component lives, which calls the latest one given. So rows by the hundred are
 * drawn anew only when what they show changes.
 */
export function useSteadyCallback<Inputs extends unknown[], Result>(
  callback: (...inputs: Inputs) => Result,
): (...inputs: Inputs) => Result {
  const latest = useRef(callback)
  useLayoutEffect(() => {
    latest.current = callback
  })
  return useCallback((...inputs) => latest.current(...inputs), [])
}
