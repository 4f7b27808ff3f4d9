import { Spinner } from '../../foundation/components/Spinner'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { StopButton } from './StopButton'
import { type Talk, useTalk } from './Talk'

/** The answer as far as it has come, and what the assistant is doing for it. */
export function PendingAnswer({ talk, onStop }: { talk: Talk; onStop: () => void }) {
  const turn = useTalk(talk, state => state.turn)
  if (!turn) return null
  return (
    <article className="agent-message" aria-label="Assistant" aria-live="off">
      {turn.text && <AgentMarkdown content={turn.text} />}
      <footer className="agent-message__foot">
        <Spinner />
        <p className="cut" role="status">
          {turn.activity}
        </p>
        <StopButton onStop={onStop} />
      </footer>
    </article>
  )
}
