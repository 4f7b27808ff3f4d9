import type { DocSummary } from '../../../shared/confluence/confluence'
import { rankDocsForTicket } from '../../../shared/confluence/rankDocsForTicket'
import { failureText } from '../../foundation/failureText'
import type { AppState } from './appState'
import type { AppChange, AppStore } from './appStore'
import { activeTeam, scopedDocs, selectedDocument, selectedTicket } from './derive'

/** Looks up what belongs to the selected ticket and the active team, whenever they change. */
export function followSelection(store: AppStore): () => void {
  const { get, set, bridge } = store
  const stops = [
    follow(store, [selectedTicket], async ([ticket], settle, previous) => {
      const another = ticket?.id !== previous?.[0]?.id
      set({ commentState: 'idle', commentMessage: undefined, ...(another && { comments: [] }) })
      if (!ticket) return
      try {
        const comments = await bridge.listJiraComments(ticket.id)
        settle({ comments })
      } catch (error) {
        settle({ commentState: 'error', commentMessage: failureText(error, 'Unable to load comments.') })
      }
    }),

    follow(store, [activeTeam], async ([team], settle) => {
      try {
        const activeTeamDetail = team && (await bridge.getTeam(team.id))
        settle({ activeTeamDetail, activeTeamFailure: undefined })
      } catch (error) {
        // A team that is shown already keeps its detail when it can't be read again after a sync.
        settle(({ activeTeamDetail: known }) =>
          known?.team.id === team?.id
            ? {}
            : {
                activeTeamDetail: undefined,
                activeTeamFailure: failureText(error, 'Unable to load the team.'),
              },
        )
      }
    }),

    // A sync brings summaries; whoever is reading the page gets its new text, too.
    follow(store, [outdatedDoc], async ([doc], settle) => {
      const document = doc && (await bridge.getConfluenceDocument(doc.id).catch(() => undefined))
      if (document) settle(state => ({ documentsById: { ...state.documentsById, [doc.id]: document } }))
    }),

    // Only the settings show this list, so it waits for them.
    follow(
      store,
      [state => state.settingsModalOpen, selectedTicket, scopedDocs, state => state.documentsById],
      async ([shown, ticket, docs], settle) => {
        if (!shown) return
        const rankHere = () => rankDocsForTicket({ docs, documentsById: get().documentsById, ticket })
        const ranked = ticket && (await bridge.rankConfluenceDocsForTicket(ticket.id).catch(() => undefined))
        const listed = new Set(docs.map(({ id }) => id))
        settle({ rankedLinkedDocs: ranked?.filter(({ doc }) => listed.has(doc.id)) ?? rankHere() })
      },
    ),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

/** The page that is shown, as it is listed, when it has changed since it was opened. */
function outdatedDoc(state: AppState): DocSummary | undefined {
  const shown = state.activeView === 'docs' ? selectedDocument(state) : undefined
  return shown && state.docs.find(({ id, updatedAt }) => id === shown.id && updatedAt > shown.updatedAt)
}

/**
 * Calls back now and on every change of one of the values, with the values before. What comes of an earlier
 * call no longer counts.
 */
function follow<Values extends unknown[]>(
  store: AppStore,
  reads: { [Key in keyof Values]: (state: AppState) => Values[Key] },
  react: (values: Values, settle: (change: AppChange) => void, previous: Values | undefined) => void,
): () => void {
  let current: Values | undefined
  const look = () => {
    const values = reads.map(read => read(store.get())) as Values
    const previous = current
    if (previous && values.every((value, index) => value === previous[index])) return
    current = values
    const settle = (change: AppChange) => {
      if (current === values) store.set(change)
    }
    react(values, settle, previous)
  }
  look()
  const unsubscribe = store.subscribe(look)
  return () => {
    current = undefined
    unsubscribe()
  }
}
