import type { ReactNode } from 'react'

interface ChatOutcomeProps {
  text: string
  failed?: boolean
  /** Buttons for what can be done about it. */
  children?: ReactNode
}

/** Says why there is no answer, or what the answer lacks. */
export function ChatOutcome({ text, failed, children }: ChatOutcomeProps) {
  return (
    <div className="agent-outcome" data-tone={failed ? 'bad' : undefined} role={failed ? 'alert' : 'status'}>
      <p>{text}</p>
      {children}
    </div>
  )
}
