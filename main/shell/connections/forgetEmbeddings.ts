import { logMain, summarizeError } from '../../log'
import { deleteForgottenEmbeddings } from '../../store/assistant/deleteForgottenEmbeddings'

/** After a start and after a connection has gone. Nobody waits for it, and what fails is left to the next start. */
export function forgetEmbeddings(): void {
  deleteForgottenEmbeddings().catch(error =>
    logMain('warn', 'semantic', 'Vectors of a removed connection are still stored', {
      error: summarizeError(error),
    }),
  )
}
