import type { JiraUpdateTicketInput, Ticket } from '../../../shared/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { addToSelectedBoard } from '../addToSelectedBoard'
import type { AppChange, AppStore } from '../appStore'
import { activeWorkspaceId, selectedTicket } from '../derive'
import { rereadLists } from '../reload'

export const ticketActions = (store: AppStore) => {
  const { get, set, settler, bridge } = store

  /** For what belongs to one ticket: counts only while that ticket is selected. */
  function ticketSettler() {
    const settle = settler()
    const ticketId = selectedTicket(get())?.id
    return (change: AppChange) => {
      if (selectedTicket(get())?.id === ticketId) settle(change)
    }
  }

  function openTicketDetail(ticketId: string) {
    set({ selectedTicketId: ticketId, ticketDrawerOpen: true })
  }

  return {
    openTicketDetail,

    async refreshSelectedComments() {
      const ticketId = selectedTicket(get())?.id
      if (!ticketId) return
      const settle = ticketSettler()
      set({ commentState: 'loading', commentMessage: undefined })
      try {
        const comments = await bridge.refreshJiraComments(ticketId)
        settle({ comments, commentState: 'idle', commentMessage: `Refreshed ${comments.length} comments.` })
      } catch (error) {
        settle({ commentState: 'error', commentMessage: failureText(error, 'Unable to refresh comments.') })
      }
    },

    async addSelectedComment(body: string) {
      const ticketId = selectedTicket(get())?.id
      if (!ticketId) return
      const settle = ticketSettler()
      const comments = await bridge.addJiraComment(ticketId, body)
      settle({ comments, commentState: 'idle', commentMessage: undefined })
    },

    /** The saved ticket takes its old one's place; which ticket is selected is the user's affair. */
    async updateSelectedTicket(input: JiraUpdateTicketInput) {
      const settle = settler()
      const saved = await bridge.updateJiraTicket(input)
      settle(({ tickets }) => ({ tickets: tickets.map(ticket => (ticket.id === saved.id ? saved : ticket)) }))
    },

    /** The list comes with the workspace that it was asked of: a reorder may end after a switch. */
    replaceTickets(workspaceId: string | undefined, tickets: Ticket[]) {
      if (activeWorkspaceId(get()) === workspaceId) set({ tickets })
    },

    refreshTickets: () => rereadLists(store, ['tickets']),

    handleTicketCreated(created: Ticket) {
      set(state => ({
        newTaskDialogOpen: false,
        tickets: [created, ...state.tickets.filter(({ id }) => id !== created.id)],
        boards: addToSelectedBoard(state, created),
      }))
      openTicketDetail(created.id)
    },
  }
}
