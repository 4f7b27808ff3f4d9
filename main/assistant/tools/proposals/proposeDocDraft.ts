/*
 * Saves a proposed Confluence page as a pending proposal. There is no ticket to find, so the
 * checked texts go straight to saveProposal, and the answer names no ticket.
 */
import { requiredText, text } from '../parameters'
import { defineTool } from '../tool'
import { checkProposal, saveProposal } from './saveProposal'

export const proposeDocDraft = defineTool({
  name: 'propose_doc_draft',
  description:
    'Propose a new Confluence page draft. Creates a PENDING proposal a human reviews and applies (creating a draft page in Confluence) or dismisses — it never publishes directly.',
  parameters: {
    title: requiredText('Proposed page title.'),
    bodyMarkdown: requiredText('Page body in markdown.'),
    spaceKey: text('Confluence space key; omitted = the first space.'),
  },
  run({ spaceKey, ...input }, { provenance }) {
    const { subject: title, content: contentMarkdown } = checkProposal(
      { name: 'title', text: input.title },
      { name: 'bodyMarkdown', text: input.bodyMarkdown },
    )
    // A blank key was already read as undefined and gives the plain label, while a key of ENG
    // gives "Confluence space ENG".
    const targetLabel = spaceKey ? `Confluence space ${spaceKey}` : 'Confluence'
    return saveProposal({ kind: 'doc_draft', title, targetLabel, contentMarkdown, spaceKey, provenance })
  },
})
