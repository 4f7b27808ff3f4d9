import { logMain, summarizeError } from '../../log'
import { deleteForgottenEmbeddings } from '../../store/assistant/deleteForgottenEmbeddings'
import { dropDeletedWords } from '../../store/dropDeletedWords'

/** After a start. Nobody waits for it, and what fails is left to the next one. */
export function forgetEmbeddings(): void {
  void inBackground(deleteForgottenEmbeddings)
}

/** After a connection has gone: what of its texts is left in the indexes goes, too. */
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
