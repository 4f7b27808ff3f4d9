/*
 * Lists, applies and dismisses agent proposals, and turns a document that a person exports into a
 * proposal of the same kind of record. Applying is wrapped in saving, dismissing is not.
 */
import type { proposalRequests } from '../../../../shared/assistant/proposals'
import {
  applyAgentProposal,
  dismissAgentProposal,
  listProposals,
} from '../../../assistant/proposals/applyAgentProposal'
import { createAgentProposal } from '../../../store/assistant/proposals'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import type { Handlers } from '../handler'
import { saving } from '../saving'

export const proposalHandlers: Handlers<typeof proposalRequests> = {
  proposalsList: listProposals,
  proposalApply: saving(({ proposalId }) => applyAgentProposal(proposalId)),
  proposalDismiss: ({ proposalId }) => dismissAgentProposal(proposalId),
  // Creates a draft proposal only, for proposalApply to carry out later. With the spaceKey OPS the
  // label reads "Confluence space OPS"; without one, or with an empty one, it is plain
  // "Confluence".
  proposalCreateDocDraft: ({ title, bodyMarkdown, spaceKey }) =>
    createAgentProposal(getActiveWorkspaceId(), {
      kind: 'doc_draft',
      title,
      targetLabel: spaceKey ? `Confluence space ${spaceKey}` : 'Confluence',
      contentMarkdown: bodyMarkdown,
      spaceKey,
      provenance: 'user:export',
    }),
}
