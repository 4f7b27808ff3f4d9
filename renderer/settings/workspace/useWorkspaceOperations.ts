import { useState } from 'react'
import { failureText } from '../../foundation/failureText'

type Operation = 'saving' | 'bundling' | 'deleting'

interface Message {
  text: string
  failed: boolean
  /** A late answer about one workspace says nothing while another is shown. */
  workspaceId?: string
}

/** What the workspace tab has under way, and how the last of it went. */
export function useWorkspaceOperations(shownWorkspaceId: string) {
  const [running, setRunning] = useState<Partial<Record<Operation, boolean>>>({})
  const [message, setMessage] = useState<Message>()

  async function run(
    operation: Operation,
    carryOut: () => Promise<string | undefined>,
    fallback: string,
    workspaceId?: string,
  ): Promise<void> {
    setRunning(now => ({ ...now, [operation]: true }))
    setMessage(undefined)
    try {
      const text = await carryOut()
      if (text) setMessage({ text, failed: false, workspaceId })
    } catch (error) {
      setMessage({ text: failureText(error, fallback), failed: true, workspaceId })
    } finally {
      setRunning(now => ({ ...now, [operation]: false }))
    }
  }

  const { workspaceId = shownWorkspaceId } = message ?? {}
  return { running, message: workspaceId === shownWorkspaceId ? message : undefined, run }
}
