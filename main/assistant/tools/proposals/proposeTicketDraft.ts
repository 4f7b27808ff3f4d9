/*
 * Stores a ticket idea as a local draft of the session, together with existing tickets that
 * resemble it. The texts are trimmed and checked before the search for similar tickets, and the
 * draft is written only after it, since it records what was found. The answer carries the draft's
 * id, those tickets and notes for the model to act on.
 */
import {
  createBrainstormDraft,
  DRAFT_DESCRIPTION_MAX_CHARS,
  DRAFT_TITLE_MAX_CHARS,
} from '../../../store/assistant/brainstormDrafts'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { findLikelyDuplicateTickets } from '../../semantic/findLikelyDuplicateTickets'
import { requiredText, text, texts } from '../parameters'
import { defineTool } from '../tool'

const NO_PRIORITY =
  'The ticket is created with the default priority of its Jira project. Tell the user to set another one on the ticket itself.'

export const proposeTicketDraft = defineTool({
  name: 'propose_ticket_draft',
  description:
    'Propose a new Jira ticket as a local draft — this does NOT create anything in Jira. The draft appears in the session sidebar for the user to review, edit, and explicitly create in Jira themselves. Use this once a ticket idea is well-specified enough to draft (clear title, a description with enough detail to act on — context/problem, proposed approach, acceptance criteria).',
  parameters: {
    title: requiredText('Concise ticket title/summary.'),
    descriptionMarkdown: requiredText(
      'Full ticket description in markdown — problem/context, proposed approach, acceptance criteria.',
    ),
    issueType: text("Suggested issue type name, e.g. 'Bug', 'Story', 'Task'."),
    priorityName: text("Suggested priority name, e.g. 'High'."),
    labels: texts(),
  },
  async run({ title, descriptionMarkdown, ...suggested }, { context, sessionId, signal }: BrainstormTurn) {
    const draft = { title: title.trim(), descriptionMarkdown: descriptionMarkdown.trim() }
    if (!draft.title || !draft.descriptionMarkdown)
      throw new Error('title and descriptionMarkdown are required.')
    // Lengths are measured after trimming, so white space around a text doesn't count against it.
    // Both checks come before the search, which a refused draft would waste.
    refuseLonger('title', draft.title, DRAFT_TITLE_MAX_CHARS)
    refuseLonger('descriptionMarkdown', draft.descriptionMarkdown, DRAFT_DESCRIPTION_MAX_CHARS)
    const { ticketScope } = context
    // The draft is saved even when the search for tickets like it fails.
    const similarTickets = await findLikelyDuplicateTickets({ ...draft, ticketScope }).catch(() => [])
    // The search isn't given the signal, and its failures are swallowed, so an abort in the
    // meantime shows only here. Throwing before the write leaves no draft behind from a cancelled
    // turn.
    signal?.throwIfAborted()
    const { id } = createBrainstormDraft({ ...draft, ...suggested, sessionId, similarTickets })
    // The note on priority is undefined unless the model suggested one. The closing note depends
    // on whether similar tickets were found, and a failed search reads the same as one that found
    // none.
    return {
      saved: true,
      draftId: id,
      likelyDuplicates: similarTickets,
      priorityNote: suggested.priorityName && NO_PRIORITY,
      note: similarTickets.length
        ? 'Draft created locally. Similar existing tickets were found — review them with the user before creating in Jira. This is NOT yet a real Jira ticket.'
        : 'Draft created locally — this is NOT yet a real Jira ticket. The user must review and click Create in Jira.',
    }
  },
})

/** The page refuses a session with longer texts, and nobody could open it any more. */
function refuseLonger(name: string, value: string, limit: number): void {
  // A text of exactly the limit passes. A longer one is refused, not cut, so the model can shorten
  // it and call again.
  if (value.length > limit) throw new Error(`${name} is too long (max ${limit} chars).`)
}
