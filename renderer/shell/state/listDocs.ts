import type { DocSummary } from '../../../shared/confluence/confluence'
import type { AppState } from './appState'

/** Takes a new list of pages. Of the loaded bodies, those of listed pages stay, and the one that is being read. */
export function listDocs(docs: DocSummary[]): (state: AppState) => Partial<AppState> {
  return ({ documentsById, selectedDocId }) => {
    const kept = new Set([...docs.map(({ id }) => id), selectedDocId])
    const loaded = Object.entries(documentsById).filter(([id]) => kept.has(id))
    return { docs, documentsById: Object.fromEntries(loaded) }
  }
}
