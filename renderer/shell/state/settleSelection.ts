import type { AppState } from './appState'
import {
  activeConfluenceSpaceId,
  activeJiraSpaceId,
  activeSprint,
  scopedDocs,
  scopedSprints,
  scopedTickets,
  selectedTicket,
  visibleBoards,
} from './derive'

/** The fields that decide what is selected. */
const INPUTS = [
  'tickets',
  'projects',
  'sprints',
  'boards',
  'docs',
  'preferences',
  'selectedTicketId',
  'selectedSprintId',
  'selectedBoardId',
  'selectedDocId',
  'ticketDrawerOpen',
  'activeView',
  'activeCodeTab',
  'commitInspector',
] as const satisfies (keyof AppState)[]

/** Every rule about what stays selected, applied to each change of the state. */
export function settleSelection(state: AppState, previous: AppState): AppState {
  if (INPUTS.every(field => state[field] === previous[field])) return state
  const { selectedTicketId, selectedDocId } = state
  // A ticket of another space opens where it is cited, and stays until the shown space changes.
  const ticketStays =
    scopedTickets(state).some(({ id }) => id === selectedTicketId) ||
    (activeJiraSpaceId(state) === activeJiraSpaceId(previous) && selectedTicket(state) !== undefined)
  const docStays =
    selectedDocId === state.openedDocId &&
    activeConfluenceSpaceId(state) === activeConfluenceSpaceId(previous)
  const commitsShown = state.activeView === 'code' && state.activeCodeTab === 'commits'
  return {
    ...state,
    shownJiraSpaceId: scopedTickets(state).length > 0 ? activeJiraSpaceId(state) : state.shownJiraSpaceId,
    selectedTicketId: ticketStays ? selectedTicketId : undefined,
    ticketDrawerOpen: ticketStays && state.ticketDrawerOpen,
    selectedSprintId: keepOrPrefer(scopedSprints(state), state.selectedSprintId, () => activeSprint(state)),
    selectedBoardId: keepOrPrefer(visibleBoards(state), state.selectedBoardId, boards =>
      boards.find(({ columns }) => columns && columns.length > 0),
    ),
    selectedDocId: docStays && selectedDocId ? selectedDocId : keepOrPrefer(scopedDocs(state), selectedDocId),
    commitInspector: commitsShown ? state.commitInspector : undefined,
  }
}

/** The chosen one while it is offered, else the preferred or the first one. */
function keepOrPrefer<Item extends { id: string }>(
  offered: Item[],
  chosenId: string | undefined,
  prefer: (offered: Item[]) => Item | undefined = () => undefined,
): string | undefined {
  if (offered.some(({ id }) => id === chosenId)) return chosenId
  return (prefer(offered) ?? offered[0])?.id
}
