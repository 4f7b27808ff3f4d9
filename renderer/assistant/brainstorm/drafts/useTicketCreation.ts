import { useEffect, useEffectEvent } from 'react'
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'
import type { useConfirm } from '../../../foundation/components/useConfirm'
import { OngoingWork } from '../../../foundation/OngoingWork'

/** Tickets that are being created, by draft. They are created also when their session is left meanwhile. */
const creations = new OngoingWork<BrainstormTicketDraft>()

export function isBeingCreated(draftId: string): boolean {
  return creations.find(draftId) !== undefined
}

interface TicketCreationInputs {
  /** Runs what changes the draft, and shows the changed draft or why it failed. */
  attempt: (run: () => Promise<BrainstormTicketDraft>, fallback: string) => Promise<void>
  confirm: ReturnType<typeof useConfirm>['confirm']
  onChange: (draft: BrainstormTicketDraft) => void
}

/**
 * Returns the function that makes a Jira ticket of the draft. A creation that was begun before the session was left is
 * followed from the start.
 */
export function useTicketCreation(
  draft: BrainstormTicketDraft,
  { attempt, confirm, onChange }: TicketCreationInputs,
) {
  async function awaitTicket(creation: Promise<BrainstormTicketDraft>): Promise<BrainstormTicketDraft> {
    try {
      return await creation
    } catch (error) {
      // Jira may have created the ticket all the same. The stored draft then says so.
      const drafts = await window.quartzMill.listBrainstormDrafts(draft.sessionId).catch(() => [])
      const stored = drafts.find(({ id }) => id === draft.id)
      if (stored) onChange(stored)
      throw error
    }
  }

  const follow = (creation: Promise<BrainstormTicketDraft>) =>
    attempt(() => awaitTicket(creation), 'Unable to create ticket in Jira.')

  const followEarlier = useEffectEvent(() => {
    const creation = creations.find(draft.id)
    if (creation) void follow(creation)
  })
  useEffect(() => followEarlier(), [])

  return async function create(jiraProjectKey: string, issueTypeId: string): Promise<void> {
    // The workspace may be switched while the question below is open.
    const quartzMill = window.quartzMill.inWorkspace()
    const doubt = 'Its ticket may have arrived the first time. Created again, it is there twice.'
    if (draft.sentAt && !(await confirm(`Create “${draft.title}” again?`, doubt, 'Create again'))) return
    const creation = quartzMill.createJiraTicketFromBrainstormDraft({
      draftId: draft.id,
      jiraProjectKey,
      issueTypeId,
    })
    creations.keep(draft.id, creation)
    await follow(creation)
  }
}
