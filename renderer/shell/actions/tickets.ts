import type { AgentProposal } from '../../../shared/assistant/proposals'
import type {
  Comment,
  JiraCreateTicketInput,
  JiraUpdateTicketInput,
  Ticket,
} from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { addToSelectedBoard } from '../state/addToSelectedBoard'
import type { AppChange, AppStore } from '../state/appStore'
import { activeWorkspaceId, jiraConnected, selectedTicket } from '../state/derive'
import { rereadLists } from '../state/reload'
import { updateTicket } from '../state/updateTicket'
import { reportFailure } from './notices'

export const ticketActions = (store: AppStore) => {
  const { get, set, forThisWorkspace, bridge } = store

  /** Takes the comments of one ticket, which are shown only while that ticket is selected. */
  function forThisTicket(ticketId: string) {
    const settle = forThisWorkspace()
    const settleSelected = (change: AppChange) => {
      if (selectedTicket(get())?.id === ticketId) settle(change)
    }
    return {
      settleSelected,
      /**
       * The ticket learns how many there are before its panel shows them: a new record of it clears the panel's
       * message.
       */
      takeComments(comments: Comment[], commentMessage?: string) {
        const commentCount = comments.length
        settle(({ tickets }) => {
          const ticket = tickets.find(({ id }) => id === ticketId)
          if (!ticket || ticket.commentCount === commentCount) return {}
          return { tickets: tickets.with(tickets.indexOf(ticket), { ...ticket, commentCount }) }
        })
        settleSelected({ comments, commentState: 'idle', commentMessage })
      },
    }
  }

  /** Tells by a notice of a change that failed, unless the ticket's panel is there to show it. */
  function tellFailure<Result>(
    ticketId: string,
    describeLoss: (key: string) => string,
    write: Promise<Result>,
  ) {
    const key = get().tickets.find(({ id }) => id === ticketId)?.key ?? 'a ticket'
    const isInSight = () => get().ticketDrawerOpen && get().selectedTicketId === ticketId
    return reportFailure(store, { loss: describeLoss(key), isInSight }, write)
  }

  /** Nobody has asked for it, so it tells neither of success nor of failure: what is held here stays shown. */
  async function readComments(ticketId: string) {
    const { settleSelected, takeComments } = forThisTicket(ticketId)
    settleSelected({ commentState: 'loading' })
    try {
      takeComments(await bridge.refreshJiraComments(ticketId))
    } catch {
      settleSelected({ commentState: 'idle' })
    }
  }

  function openTicketDetail(ticketId: string) {
    set({ selectedTicketId: ticketId, visitedTicketId: ticketId, ticketDrawerOpen: true })
    if (jiraConnected(get())) void readComments(ticketId)
  }

  function listCreated(created: Ticket) {
    set(state => ({
      newTaskDialogOpen: false,
      tickets: [created, ...state.tickets.filter(({ id }) => id !== created.id)],
      boards: addToSelectedBoard(state, created),
    }))
  }

  function handleTicketCreated(created: Ticket) {
    listCreated(created)
    openTicketDetail(created.id)
  }

  return {
    openTicketDetail,

    async refreshSelectedComments() {
      const ticketId = selectedTicket(get())?.id
      if (!ticketId) return
      const { settleSelected, takeComments } = forThisTicket(ticketId)
      set({ commentState: 'loading', commentMessage: undefined })
      try {
        const comments = await bridge.refreshJiraComments(ticketId)
        takeComments(comments, `Refreshed ${comments.length} comments.`)
      } catch (error) {
        settleSelected({
          commentState: 'error',
          commentMessage: failureText(error, 'Unable to refresh comments.'),
        })
      }
    },

    async addSelectedComment(body: string) {
      const ticketId = selectedTicket(get())?.id
      if (!ticketId) return
      const { takeComments } = forThisTicket(ticketId)
      const comments = await tellFailure(
        ticketId,
        key => `The comment on ${key} was not added.`,
        bridge.addJiraComment(ticketId, body),
      )
      takeComments(comments)
    },

    updateSelectedTicket: (input: JiraUpdateTicketInput) =>
      tellFailure(input.ticketId, key => `The changes to ${key} were not saved.`, updateTicket(store, input)),

    /** The list comes with the workspace that it was asked of: a reorder may end after a switch. */
    replaceTickets(workspaceId: string | undefined, tickets: Ticket[]) {
      if (activeWorkspaceId(get()) === workspaceId) set({ tickets })
    },

    refreshTickets: () => rereadLists(store, ['tickets']),

    /** Reads the tickets again once a proposal has changed one, so that every view shows the change. */
    async handleProposalResolved({ state, kind }: AgentProposal) {
      if (state === 'applied' && kind !== 'doc_draft') await rereadLists(store, ['tickets'])
    },

    /** The dialog may be gone by then, and so may its workspace. */
    async createTicket(input: JiraCreateTicketInput) {
      const settle = forThisWorkspace()
      const created = await reportFailure(
        store,
        {
          loss: `The ticket “${input.title}” was not created.`,
          isInSight: () => get().newTaskDialogOpen,
        },
        bridge.createJiraTicket(input),
      )
      if (!settle({})) return
      const { newTaskDialogOpen, ticketDrawerOpen } = get()
      if (newTaskDialogOpen || !ticketDrawerOpen) return handleTicketCreated(created)
      // Whoever has gone on to another ticket meanwhile may be writing there.
      listCreated(created)
      const workspaceId = activeWorkspaceId(get())
      set({ appNotice: { kind: 'info', text: `${created.key} was created.`, workspaceId } })
    },

    handleTicketCreated,
  }
}
