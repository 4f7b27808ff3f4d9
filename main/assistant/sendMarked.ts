import { AnswerLost } from '../http/errors'
import { logMain, summarizeError } from '../log'
import { markSent, type SentTable, unmarkSent } from '../store/assistant/sentMarks'

const onTheirWay = new Set<string>()

/**
 * Sends what must not arrive twice, under a mark that outlives this process. Whoever stores the outcome takes the
 * mark away with it; a refusal does so here, unless an earlier sending is still in doubt.
 */
export async function sendMarked<Result>(
  table: SentTable,
  id: string,
  send: () => Promise<Result>,
): Promise<Result> {
  const isFirst = markSent(table, id)
  onTheirWay.add(id)
  try {
    return await send()
  } catch (error) {
    if (isFirst && !(error instanceof AnswerLost)) forget(table, id)
    throw error
  } finally {
    onTheirWay.delete(id)
  }
}

/** Never fails, since people have to hear of the refusal. A mark that stays only makes them look once more. */
function forget(table: SentTable, id: string): void {
  try {
    unmarkSent(table, id)
  } catch (error) {
    logMain('warn', 'assistant', 'A refused sending stays marked', { error: summarizeError(error) })
  }
}

/** What is still on its way isn't in doubt yet. */
export function withoutFreshMark<Item extends { id: string; sentAt?: string }>(item: Item): Item {
  return onTheirWay.has(item.id) ? { ...item, sentAt: undefined } : item
}
