import { logMain, summarizeError } from '../../log'
import { deleteForgottenEmbeddings } from '../../store/assistant/deleteForgottenEmbeddings'
import { dropDeletedWords } from '../../store/dropDeletedWords'

/**
 * Deletes what is left in the indexes of the texts of connections that have gone. Called after each removal, and after
 * a start, since the last one may not have come to its end. Nobody waits for it.
 */
export function forgetTexts(): void {
  void inBackground(deleteForgottenEmbeddings).then(() => inBackground(dropDeletedWords))
}

async function inBackground(work: () => Promise<void>): Promise<void> {
  try {
    await work()
  } catch (error) {
    logMain('warn', 'store', 'Texts of a removed connection are still in an index', {
      error: summarizeError(error),
    })
  }
}
