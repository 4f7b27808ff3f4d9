import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence'
import type { AppState } from './appState'

/** Takes a new list of pages; of the loaded bodies, those of pages that are still listed stay. */
export function listDocs(docs: DocSummary[]): (state: AppState) => Partial<AppState> {
  return ({ documentsById }) => ({ docs, documentsById: retainLoadedDocumentsById(documentsById, docs) })
}

function retainLoadedDocumentsById(
  documentsById: Record<string, ConfluenceDocument>,
  docs: DocSummary[],
): Record<string, ConfluenceDocument> {
  const loaded = docs.flatMap(({ id }) => documentsById[id] ?? [])
  return Object.fromEntries(loaded.map(document => [document.id, document]))
}
