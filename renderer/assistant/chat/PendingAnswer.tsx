import { Spinner } from '../../foundation/components/Spinner'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { finishMarkdown } from './finishMarkdown'
import { StopButton } from './StopButton'
import { type Talk, THINKING, useTalk } from './Talk'
import { useCalmText } from './useCalmText'

/** The answer that is being written, as far as it has come, and what the assistant is doing for it. */
export function PendingAnswer({ talk, onStop }: { talk: Talk; onStop: () => void }) {
  const turn = useTalk(talk, state => state.turn)
  const activity = useCalmText(turn?.activity ?? THINKING)
  if (!turn) return null
  return (
    <article className="agent-message" aria-label="Assistant">
      {turn.text && <AgentMarkdown content={finishMarkdown(turn.text)} />}
      <footer className="agent-message__foot">
        <Spinner />
        <p className="cut">{activity}</p>
        <StopButton onStop={onStop} />
      </footer>
    </article>
  )
}
