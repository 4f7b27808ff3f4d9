/*
 * Checks and saves what the proposal tools hand in. A tool first calls checkProposal, then either
 * proposeForTicket, which adds the ticket as target, or saveProposal directly. Both ways end in
 * one pending record in the active workspace and the same form of answer to the model.
 */
import type { AgentProposal } from '../../../../shared/assistant/proposals'
import { createAgentProposal } from '../../../store/assistant/proposals'
import { findTicketInScope } from '../../../store/jira/ticketQueries'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import type { ToolTurn } from '../tool'

const PROPOSAL_CONTENT_MAX_CHARS = 20_000
const PENDING_NOTE =
  'Proposal saved as PENDING — nothing has been written to Jira/Confluence. A human reviews it in the Proposals queue and applies or dismisses it.'

/** An argument of a tool, with the name by which the model knows it. */
interface Argument {
  name: string
  text: string
}

/** Gives both texts without the white space around them. Neither may be empty, and the content has a limit. */
export function checkProposal(subject: Argument, content: Argument): { subject: string; content: string } {
  // Trimming comes first, so a text of nothing but white space counts as missing.
  const trimmed = { subject: subject.text.trim(), content: content.text.trim() }
  if (!trimmed.subject || !trimmed.content)
    throw new Error(`${subject.name} and ${content.name} are required.`)
  if (trimmed.content.length > PROPOSAL_CONTENT_MAX_CHARS)
    throw new Error(`${content.name} is too long (max ${PROPOSAL_CONTENT_MAX_CHARS} chars).`)
  return trimmed
}

/**
 * The model may name a ticket loosely, but the proposal is stored with the id of the ticket found.
 * For QM-12 with the title "Fix login", the label becomes "QM-12 Fix login". Where the scope holds
 * no match, this throws before anything is saved.
 */
export function proposeForTicket(
  { context, provenance }: ToolTurn,
  ticketRef: string,
  proposal: Pick<AgentProposal, 'kind' | 'contentMarkdown' | 'rationale'>,
) {
  const ticket = findTicketInScope(context.ticketScope, ticketRef)
  if (!ticket) throw new Error(`No ticket matching "${ticketRef}" in the current scope.`)
  const target = { targetId: ticket.id, targetLabel: `${ticket.key} ${ticket.title}` }
  return saveProposal({ ...proposal, ...target, provenance }, ticket.key)
}

/**
 * The ticket's key is only repeated in the answer and is not part of the saved proposal.
 */
export function saveProposal(proposal: Parameters<typeof createAgentProposal>[1], ticket?: string) {
  const { id } = createAgentProposal(getActiveWorkspaceId(), proposal)
  return { saved: true, proposalId: id, ticket, note: PENDING_NOTE }
}
