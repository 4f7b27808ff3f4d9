import { LONGEST_QUESTION } from '../../../shared/assistant/assistant'
import { cutText } from '../../../shared/text/cutText'
import { useDraft } from '../../foundation/useDraft'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { addPrompt } from '../chat/addPrompt'

interface QuestionDraft {
  text: string
  /** The question that another screen has put into the text. */
  offered?: AssistantQuestion
}

const keepText = (draft: QuestionDraft) => (draft.text ? draft : undefined)

/** The text in the composer. Each thread has its own. */
export function useQuestionDraft(workspaceId: string, threadId: string) {
  const [draft = { text: '' }, change] = useDraft<QuestionDraft>(
    `assistant ${workspaceId} ${threadId}`,
    keepText,
  )
  return {
    ...draft,
    write: (text: string) => change(now => ({ ...now, text })),

    /** Puts another screen's question into the text, in place of one that was put there before. */
    offer: (question: AssistantQuestion) =>
      change(now => ({
        text: addPrompt(now?.text, wordingOf(question), now?.offered && wordingOf(now.offered)),
        offered: question,
      })),

    /** Empties the composer after its text was sent, unless somebody has typed on since then. */
    clear: (sent: string) => change(now => (now?.text === sent ? undefined : now)),
  }
}

/**
 * Makes a question of the composer's text. Where the text holds another screen's question in short, the model gets
 * that question in full.
 */
export function asQuestion(text: string, offered?: AssistantQuestion): AssistantQuestion {
  const { prompt, shown } = offered ?? {}
  if (!prompt || !shown || !text.includes(shown)) return { prompt: text }
  const room = Math.max(0, LONGEST_QUESTION - text.length + shown.length)
  return { prompt: text.replace(shown, () => cutText(prompt, room)), shown: text }
}

/** The question as people see it, which may be shorter than what the model gets. */
export function wordingOf({ prompt, shown = prompt }: AssistantQuestion): string {
  return shown
}
