/*
 * Two plain screens that fill the page, one for waiting and one for a failure.
 */
import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Spinner } from '../../foundation/components/Spinner'

export function LoadingScreen() {
  return (
    <main className="start-screen" role="status">
      <Spinner size={20} />
      Starting QuartzMill
    </main>
  )
}

/**
 * The alert role makes screen readers speak the message at once. The action is optional and stands
 * below it.
 */
export function ErrorScreen({ message, action }: { message: string; action?: ReactNode }) {
  return (
    <main className="start-screen selectable" role="alert">
      <CircleAlert size={20} />
      <p>{message}</p>
      {action}
    </main>
  )
}
