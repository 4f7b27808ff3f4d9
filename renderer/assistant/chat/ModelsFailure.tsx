import { ChatOutcome } from './ChatOutcome'
import { RetryButton } from './RetryButton'
import type { Models } from './useModels'

/** Says why the list of models couldn't be loaded, if so. */
export function ModelsFailure({ message, retry }: Models) {
  if (!message) return null
  return (
    <ChatOutcome text={message} failed>
      <RetryButton onRetry={retry} />
    </ChatOutcome>
  )
}
