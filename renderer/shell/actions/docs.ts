/*
 * Loads Confluence docs through the bridge into the store, as a whole list or one document at a
 * time. The loading state is set at once; results and errors go through settle, which drops them
 * when another workspace is shown by then. Both loads share docState and docMessage.
 */
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { activeConfluenceSpaceId } from '../state/derive'
import { listDocs } from '../state/listDocs'
import { formatConfluenceRefreshMessage } from '../sync/syncMessages'

export const docActions = ({ get, set, forThisWorkspace, bridge }: AppStore) => ({
  async refreshDocs() {
    const settle = forThisWorkspace()
    set({ docState: 'loading', docMessage: undefined })
    try {
      const result = await bridge.refreshConfluenceDocs({})
      settle(state => ({
        ...listDocs(result.docs)(state),
        docState: 'idle',
        docMessage: formatConfluenceRefreshMessage(result),
      }))
    } catch (error) {
      settle({ docState: 'error', docMessage: failureText(error, 'Unable to load Confluence docs.') })
    }
  },

  async selectDoc(docId: string) {
    const settle = forThisWorkspace()
    // Documents can arrive in another order than they were chosen. Only the one still selected may
    // end the loading state or show its error.
    const ifSelected = (change: { docState: 'idle' | 'error'; docMessage?: string }) =>
      get().selectedDocId === docId ? change : {}
    set({ selectedDocId: docId, openedDocId: docId, docState: 'loading', docMessage: undefined })
    try {
      const document = await bridge.getConfluenceDocument(docId)
      // The document is stored even if another has been selected since, so its content isn't lost.
      settle(({ documentsById }) => ({
        documentsById: { ...documentsById, [docId]: document },
        ...ifSelected({ docState: 'idle' }),
      }))
    } catch (error) {
      const docMessage = failureText(error, 'Unable to load Confluence document.')
      // settle also tells whether the workspace is still shown, so the list isn't read for one
      // that was left.
      if (!settle(() => ifSelected({ docState: 'error', docMessage }))) return
      // A page that was deleted or archived is no longer here.
      const docs = await bridge.listConfluenceDocs().catch(() => undefined)
      if (docs) settle(listDocs(docs))
    }
  },

  /** Searches the space that is shown. */
  searchConfluenceDocs: (query: string) => bridge.searchConfluenceDocs(query, activeConfluenceSpaceId(get())),
})
