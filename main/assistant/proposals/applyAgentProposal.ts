import type { AgentProposal, ProposalApplyResult } from '../../../shared/assistant/proposals'
import { createConfluenceDraftPage } from '../../atlassian/confluence/createDraftPage'
import { readApiToken } from '../../atlassian/readAccess'
import { addCommentToCachedJiraTicket } from '../../atlassian/tickets/comments'
import { updateCachedJiraTicket } from '../../atlassian/tickets/updateCachedTicket'
import {
  listAgentProposals,
  requireAgentProposal,
  resolveAgentProposal,
} from '../../store/assistant/proposals'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { getTicketFromDb } from '../../store/jira/tickets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { sendMarked, withoutFreshMark } from '../sendMarked'

/** The proposals on their way to Jira or Confluence, where none may arrive twice. */
const beingApplied = new Set<string>()

/** The active workspace's proposals in every state, newest first. */
export function listProposals(): AgentProposal[] {
  return listAgentProposals(getActiveWorkspaceId()).map(withoutFreshMark)
}

/** Carries a proposal out. One that fails stays pending, so that it can be applied again. */
export async function applyAgentProposal(id: string): Promise<ProposalApplyResult> {
  const workspaceId = getActiveWorkspaceId()
  refuseWhileApplied(id)
  const proposal = requireAgentProposal(workspaceId, id)
  if (proposal.state !== 'pending') throw new Error('This proposal has already been resolved.')
  beingApplied.add(id)
  try {
    // A description may be sent twice, since it reads the same then. A comment or a page would be there twice.
    const detail =
      proposal.kind === 'ticket_update'
        ? await carryOut(proposal)
        : await sendMarked('agent_proposals', id, () => carryOut(proposal))
    return { proposal: resolveAgentProposal(workspaceId, id, 'applied'), detail }
  } finally {
    beingApplied.delete(id)
  }
}

export function dismissAgentProposal(id: string): AgentProposal {
  refuseWhileApplied(id)
  return resolveAgentProposal(getActiveWorkspaceId(), id, 'dismissed')
}

function refuseWhileApplied(id: string): void {
  if (beingApplied.has(id)) throw new Error('This proposal is being applied.')
}

/** Answers with what the user is told. */
async function carryOut(proposal: AgentProposal): Promise<string> {
  const { kind, targetId, contentMarkdown } = proposal
  if (kind === 'doc_draft') return createDraft(proposal)
  if (!targetId) throw new Error('Proposal is missing its target ticket.')
  if (kind === 'comment') {
    await addCommentToCachedJiraTicket(targetId, contentMarkdown)
    return 'Comment posted to Jira.'
  }
  const baseDescription = getTicketFromDb(targetId)?.description.body
  await updateCachedJiraTicket({
    ticketId: targetId,
    patch: { description: contentMarkdown },
    baseDescription,
  })
  return 'Ticket description updated in Jira.'
}

async function createDraft({ title, contentMarkdown, spaceKey }: AgentProposal): Promise<string> {
  const connection = findConnectionForActiveWorkspace('jira')
  if (connection?.status !== 'connected')
    throw new Error('Connect Jira (Atlassian) before creating Confluence drafts.')
  const access = await readApiToken(connection)
  if (!access) throw new Error('Atlassian credentials are missing. Reconnect and try again.')
  const draft = { title: title ?? 'Untitled draft', bodyMarkdown: contentMarkdown, spaceKey }
  const { url } = await createConfluenceDraftPage({ connection, access }, draft)
  return url ? `Draft page created: ${url}` : 'Draft page created in Confluence.'
}
