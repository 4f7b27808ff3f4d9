/*
 * Describes changes that wait for a person's decision, with the requests to list, apply and
 * dismiss them. A proposal is "pending", "applied" or "dismissed", and one schema covers its three
 * kinds, so fields that matter to a single kind are optional for all. A document draft can also be
 * proposed directly, without a turn of the assistant.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { noInput } from '../noInput'
import { request } from '../request'

/** A change that the assistant proposes and a person applies or dismisses. */
export const agentProposalSchema = z.object({
  id: z.string(),
  kind: z.enum(['ticket_update', 'comment', 'doc_draft']),
  targetId: z.string().optional(),
  targetLabel: z.string().optional(),
  title: z.string().optional(),
  contentMarkdown: z.string(),
  rationale: z.string().optional(),
  spaceKey: z.string().optional(),
  state: z.enum(['pending', 'applied', 'dismissed']),
  /** Where the proposal was made: "workspace:{conversationId}", "brainstorm:{sessionId}" or "user:export". */
  provenance: z.string().optional(),
  /** When its request went out, if no answer came. The change may have arrived all the same. */
  sentAt: z.string().optional(),
  createdAt: z.string(),
  updatedAt: z.string(),
  resolvedAt: z.string().optional(),
})
export type AgentProposal = z.output<typeof agentProposalSchema>

/**
 * Serves for applying and dismissing alike; the channel alone tells which is meant.
 */
export const proposalResolveInputSchema = z.object({ proposalId: z.string() })

/**
 * Applying replies with the proposal inside an object that has room for a detail, whereas
 * dismissing replies with the bare proposal. Callers can't treat the two replies alike.
 */
export const proposalApplyResultSchema = z.object({
  proposal: agentProposalSchema,
  detail: z.string().optional(),
})
export type ProposalApplyResult = z.output<typeof proposalApplyResultSchema>

/**
 * The title is trimmed before its length is checked, the body is not. The body is called
 * bodyMarkdown here but contentMarkdown in a proposal.
 */
export const proposalCreateDocDraftInputSchema = z.object({
  title: z.string().trim().check(characters(1, 255)),
  bodyMarkdown: z.string().check(characters(1, 60_000)),
  spaceKey: z.string().optional(),
})

/**
 * Wraps a plain id in the shape of proposalResolveInputSchema; the field's name must match there.
 */
const byProposal = (proposalId: string) => ({ proposalId })

export const proposalRequests = {
  proposalsList: request('proposals:list', 'listAgentProposals', noInput, agentProposalSchema.array()),
  proposalApply: request(
    'proposals:apply',
    'applyAgentProposal',
    proposalResolveInputSchema,
    proposalApplyResultSchema,
    byProposal,
  ),
  proposalDismiss: request(
    'proposals:dismiss',
    'dismissAgentProposal',
    proposalResolveInputSchema,
    agentProposalSchema,
    byProposal,
  ),
  proposalCreateDocDraft: request(
    'proposals:createDocDraft',
    'createDocDraftProposal',
    proposalCreateDocDraftInputSchema,
    agentProposalSchema,
  ),
}
