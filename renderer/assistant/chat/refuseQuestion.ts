import { LONGEST_QUESTION } from '../../../shared/assistant/assistant'

/** Says why a question can't be sent. Returns nothing if it can. */
export function refuseQuestion(
  message: string,
  { openRouterConnected, modelId }: { openRouterConnected: boolean; modelId?: string },
): string | undefined {
  if (!openRouterConnected) return 'Connect OpenRouter before sending messages.'
  if (!modelId) return 'Select a model before sending messages.'
  if (message.length > LONGEST_QUESTION) return `A message can have ${LONGEST_QUESTION} characters at most.`
}
