import { ChatOutcome } from './ChatOutcome'
import { RetryButton } from './RetryButton'
import type { Models } from './useModels'

/** In place of the list of models, as long as there is none. */
export function ModelsFailure({ message, retry }: Models) {
  if (!message) return null
  return (
    <ChatOutcome text={message} failed>
      <RetryButton onRetry={retry} />
    </ChatOutcome>
  )
}
