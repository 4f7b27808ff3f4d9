import { type SubmitEvent, useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { failureText } from '../../foundation/failureText'

export interface WizardSubmit {
  state: 'idle' | 'testing' | 'success' | 'error'
  error?: string
  /** The connection lasts until the application closes, and has to be made again after the next start. */
  isForSession?: boolean
  submit: (event: SubmitEvent) => Promise<void>
}

/** Connects with what was typed. A wizard that was closed meanwhile still hands the saved connection on. */
export function useConnectionWizardSubmit(
  connect: () => Promise<ConnectionSummary>,
  onConnected: (connection: ConnectionSummary) => void,
  failureMessage: string,
): WizardSubmit {
  const [outcome, setOutcome] = useState<Omit<WizardSubmit, 'submit'>>({ state: 'idle' })
  async function submit(event: SubmitEvent) {
    event.preventDefault()
    setOutcome({ state: 'testing' })
    try {
      const connection = await connect()
      onConnected(connection)
      setOutcome({ state: 'success', isForSession: connection.isForSession })
    } catch (error) {
      setOutcome({ state: 'error', error: failureText(error, failureMessage) })
    }
  }
  return { ...outcome, submit }
}
