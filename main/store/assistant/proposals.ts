/*
 * Stores what the assistant proposes to a workspace, from pending to applied or dismissed. A
 * ticket update also keeps the description it was made from. While it is pending, each read
 * fetches the ticket's present description and carries the proposed change over to it; the stored
 * proposal is not rewritten. Reading and resolving both ask for the workspace as well as the id.
 */
import { randomUUID } from 'node:crypto'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import { rebaseText } from '../../../shared/text/rebaseText'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

type NewProposal = Pick<AgentProposal, 'kind' | 'contentMarkdown'> &
  Partial<Pick<AgentProposal, 'targetId' | 'targetLabel' | 'title' | 'rationale' | 'spaceKey' | 'provenance'>>

interface ProposalRow extends AgentProposal {
  /** The ticket's text that a proposed description was made from, and the one that the ticket has now. */
  madeFrom: string | null
  currentText: string | null
}

/**
 * The conditions on kind and state belong to the join. In a WHERE clause they would drop the other
 * proposals, which so are still listed, with NULL as currentText.
 */
const SELECT_PROPOSALS = `
  SELECT proposals.id, kind, target_id AS targetId, target_label AS targetLabel, proposals.title,
         content_markdown AS contentMarkdown, rationale, space_key AS spaceKey, state, provenance,
         sent_at AS sentAt, proposals.created_at AS createdAt, proposals.updated_at AS updatedAt, resolved_at AS resolvedAt,
         made_from AS madeFrom, description_md AS currentText
  FROM agent_proposals AS proposals
  LEFT JOIN tickets ON kind = 'ticket_update' AND state = 'pending' AND tickets.id = target_id`

/**
 * The description is read by the insert itself, so it is the one the ticket has at that moment.
 * Another kind, or a ticket that is not stored, leaves made_from NULL.
 */
const INSERT_PROPOSAL = `
  INSERT INTO agent_proposals (id, quartzmill_workspace_id, kind, target_id, target_label, title, content_markdown,
                               rationale, space_key, provenance, made_from, created_at, updated_at)
  VALUES (@id, @workspaceId, @kind, @targetId, @targetLabel, @title, @contentMarkdown, @rationale, @spaceKey,
          @provenance,
          CASE @kind WHEN 'ticket_update' THEN (SELECT description_md FROM tickets WHERE id = @targetId) END,
          @now, @now)`

export function createAgentProposal(workspaceId: string, input: NewProposal): AgentProposal {
  const id = randomUUID()
  const absent = { targetId: null, targetLabel: null, title: null, rationale: null, spaceKey: null }
  const now = new Date().toISOString()
  // The order of the spreads matters: nulls fill what the input leaves out, the input replaces
  // them, and id, workspace and time come last so that no input can replace those.
  statement(INSERT_PROPOSAL).run({ ...absent, provenance: null, ...input, id, workspaceId, now })
  return requireAgentProposal(workspaceId, id)
}

/** The workspace's proposals in every state, newest first. */
export function listAgentProposals(workspaceId: string): AgentProposal[] {
  return statement<ProposalRow>(
    `${SELECT_PROPOSALS} WHERE quartzmill_workspace_id = ? ORDER BY proposals.created_at DESC`,
  )
    .all(workspaceId)
    .map(rowToProposal)
}

/** Another workspace's proposal would be applied to this one's services. */
export function requireAgentProposal(workspaceId: string, id: string): AgentProposal {
  const row = statement<ProposalRow>(
    `${SELECT_PROPOSALS} WHERE quartzmill_workspace_id = ? AND proposals.id = ?`,
  ).get(workspaceId, id)
  if (!row) throw new Error('Proposal not found.')
  return rowToProposal(row)
}

/**
 * Asking for 'pending' makes the first decision final: once applied, a later 'dismissed' matches
 * no row, and resolved_at keeps its time.
 */
const RESOLVE_PROPOSAL = `
  UPDATE agent_proposals SET state = @state, sent_at = NULL, updated_at = @now, resolved_at = @now
  WHERE id = @id AND quartzmill_workspace_id = @workspaceId AND state = 'pending'`

/** A proposal is resolved once; whatever comes later leaves it as it is. */
export function resolveAgentProposal(
  workspaceId: string,
  id: string,
  state: 'applied' | 'dismissed',
): AgentProposal {
  // This may change nothing, so the proposal returned shows the state that holds, which need not
  // be the one asked for. An unknown id throws on reading back.
  statement(RESOLVE_PROPOSAL).run({ workspaceId, id, state, now: new Date().toISOString() })
  return requireAgentProposal(workspaceId, id)
}

/** A description that waits follows its ticket: what the proposal leaves alone may have been changed since. */
function rowToProposal({ madeFrom, currentText, ...row }: ProposalRow): AgentProposal {
  // madeFrom and currentText are taken out beforehand, so they serve the rebasing and do not reach
  // the caller.
  const proposal = withoutNulls(row)
  // Either is NULL for another kind or a ticket that is not stored, and currentText also once the
  // proposal is resolved. The stored text is then returned unchanged.
  if (madeFrom === null || currentText === null) return proposal
  const { text } = rebaseText(madeFrom, row.contentMarkdown, currentText, { typedWins: true })
  return { ...proposal, contentMarkdown: text }
}
