/*
 * Lists and dismisses the drafts of a session and turns a draft into a Jira ticket. The ticket is
 * sent under the draft's id through sendMarked, and its id and key are then recorded on the draft.
 * A map of the creations under way is shared by creating and dismissing.
 */
import type {
  BrainstormCreateJiraTicketFromDraftInput,
  BrainstormTicketDraft,
} from '../../../shared/assistant/brainstorm'
import { createCachedTicket } from '../../atlassian/tickets/createCachedTicket'
import {
  dismissBrainstormDraft,
  getBrainstormDraft,
  listBrainstormDrafts,
  markBrainstormDraftCreated,
} from '../../store/assistant/brainstormDrafts'
import { requireBrainstormSession } from '../../store/assistant/brainstormSessions'
import { sendMarked, withoutFreshMark } from '../sendMarked'

export function listDrafts(sessionId: string): BrainstormTicketDraft[] {
  return listBrainstormDrafts(sessionId).map(withoutFreshMark)
}

/** The drafts on their way to Jira: whoever asks again gets the same ticket. */
const beingCreated = new Map<string, Promise<BrainstormTicketDraft>>()

export async function createTicketFromDraft(
  input: BrainstormCreateJiraTicketFromDraftInput,
): Promise<BrainstormTicketDraft> {
  const { draftId } = input
  const draft = getBrainstormDraft(draftId)
  if (!draft) throw new Error('Draft not found.')
  requireBrainstormSession(draft.sessionId)
  // A draft that already has its ticket is returned as it is, so a repeated request sends nothing.
  if (draft.status === 'created') return draft
  // There is no await between this look into the map and the entry below, so two calls can't both
  // start a creation.
  const creating = beingCreated.get(draftId) ?? create(draft, input)
  beingCreated.set(draftId, creating)
  // The entry goes after a failure as well, or each later try would get the same old error.
  return creating.finally(() => beingCreated.delete(draftId))
}

async function create(
  { id, title, descriptionMarkdown, labels }: BrainstormTicketDraft,
  { jiraProjectKey, issueTypeId }: BrainstormCreateJiraTicketFromDraftInput,
): Promise<BrainstormTicketDraft> {
  const ticket = await sendMarked('brainstorm_ticket_drafts', id, () =>
    createCachedTicket({
      projectKey: jiraProjectKey,
      issueTypeId,
      title,
      description: descriptionMarkdown,
      labels,
    }),
  )
  return markBrainstormDraftCreated(id, ticket.id, ticket.key)
}

/** Refuses to dismiss a draft whose ticket is being created: without the draft, nobody would find the ticket. */
export function dismissDraft(id: string): void {
  if (beingCreated.has(id)) throw new Error('This draft is being created in Jira.')
  dismissBrainstormDraft(id)
}
