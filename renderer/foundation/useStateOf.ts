/*
 * Keeps a state together with its owner, and goes back to the initial state during the very render
 * in which the owner changes.
 */
import { type Dispatch, type SetStateAction, useCallback, useState } from 'react'

/** State that starts anew whenever what it belongs to is another one. */
export function useStateOf<State>(owner: unknown, initial: State): [State, Dispatch<SetStateAction<State>>] {
  const [held, setHeld] = useState({ owner, state: initial })
  const current = held.owner === owner ? held : { owner, state: initial }
  // React renders again at once with the new owner stored, so the condition is false the next time
  // and this can't loop.
  if (current !== held) setHeld(current)
  const setState = useCallback((change: SetStateAction<State>) => {
    setHeld(({ owner, state }) => ({
      owner,
      state: change instanceof Function ? change(state) : change,
    }))
  }, [])
  return [current.state, setState]
}
