import { useState } from 'react'
import { failureText } from '../../foundation/failureText'

type Operation = 'saving' | 'bundling' | 'deleting'

interface Message {
  text: string
  failed: boolean
  /** The workspace that the message is about. It isn't shown once another workspace is. */
  workspaceId?: string
}

interface OperationRequest {
  operation: Operation
  carryOut: () => Promise<void>
  /** Said when it went well. Without it, something else tells so. */
  done?: string
  /** Said when it fails without a reason. */
  fallback: string
  workspaceId?: string
}

/** What the workspace tab has under way, and how the last of it went. */
export function useWorkspaceOperations(shownWorkspaceId: string) {
  const [running, setRunning] = useState<Partial<Record<Operation, boolean>>>({})
  const [message, setMessage] = useState<Message>()

  async function run(request: OperationRequest): Promise<void> {
    const { operation, carryOut, done, fallback, workspaceId } = request
    setRunning(now => ({ ...now, [operation]: true }))
    setMessage(undefined)
    try {
      await carryOut()
      if (done) setMessage({ text: done, failed: false, workspaceId })
    } catch (error) {
      setMessage({ text: failureText(error, fallback), failed: true, workspaceId })
    } finally {
      setRunning(now => ({ ...now, [operation]: false }))
    }
  }

  const isAboutAnother = message?.workspaceId !== undefined && message.workspaceId !== shownWorkspaceId
  return { running, message: isAboutAnother ? undefined : message, run }
}
