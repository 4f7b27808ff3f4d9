import { useState } from 'react'
import { failureText } from './failureText'

/** Runs what a control asks for. A failure is kept, in words, until the next attempt. */
export function useAttempt() {
  const [state, setState] = useState<{ running: boolean; failure?: string }>({ running: false })
  /** Tells whether it went well. */
  async function attempt(run: () => unknown, fallback: string): Promise<boolean> {
    setState({ running: true })
    try {
      await run()
      setState({ running: false })
      return true
    } catch (error) {
      setState({ running: false, failure: failureText(error, fallback) })
      return false
    }
  }
  return { ...state, attempt }
}
