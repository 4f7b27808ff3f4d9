import { LONGEST_QUESTION } from '../../../shared/assistant/assistant'
import { cutText } from '../../../shared/text/cutText'
import { useDraft } from '../../foundation/useDraft'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { addPrompt } from '../chat/addPrompt'

interface QuestionDraft {
  text: string
  /** What another screen asks in it. */
  offered?: AssistantQuestion
}

const keepText = (draft: QuestionDraft) => (draft.text ? draft : undefined)

/** What stands in the composer, for each thread its own. */
export function useQuestionDraft(workspaceId: string, threadId: string) {
  const [draft = { text: '' }, change] = useDraft<QuestionDraft>(
    `assistant ${workspaceId} ${threadId}`,
    keepText,
  )
  return {
    ...draft,
    write: (text: string) => change(now => ({ ...now, text })),

    /** What somebody has typed stays, and what was offered before goes. */
    offer: (question: AssistantQuestion) =>
      change(now => ({
        text: addPrompt(now?.text, wordingOf(question), now?.offered && wordingOf(now.offered)),
        offered: question,
      })),

    /** What has been sent is no draft any more; what was typed since then is. */
    clear: (sent: string) => change(now => (now?.text === sent ? undefined : now)),
  }
}

/** A text as it is sent: what another screen asks in it reaches the model as a whole. */
export function asQuestion(text: string, offered?: AssistantQuestion): AssistantQuestion {
  const { prompt, shown } = offered ?? {}
  if (!prompt || !shown || !text.includes(shown)) return { prompt: text }
  const room = Math.max(0, LONGEST_QUESTION - text.length + shown.length)
  return { prompt: text.replace(shown, () => cutText(prompt, room)), shown: text }
}

export function wordingOf({ prompt, shown = prompt }: AssistantQuestion): string {
  return shown
}
