import { useState } from 'react'
import type { TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import { useNewestReply } from '../../foundation/useNewestReply'

/**
 * What Jira lets the user change on the ticket that is shown, asked again when its status changes. Until the new answer
 * is there, and if it fails, the fields stay as editable as they were, since somebody may be typing. Only the
 * transitions go, which lead out of the status before.
 */
export function useEditMetadata(ticketId: string, statusId: string) {
  const question = `${ticketId} ${statusId}`
  const [unanswered, setUnanswered] = useState<string>()
  const loaded = useNewestReply(
    question,
    async () => {
      setUnanswered(undefined)
      try {
        return { ticketId, statusId, metadata: await window.quartzMill.getJiraEditMetadata(ticketId) }
      } catch (error) {
        setUnanswered(question)
        throw error
      }
    },
    { keepLast: true },
  )
  const metadata = loaded?.ticketId === ticketId ? loaded.metadata : undefined
  const transitionOptions = loaded?.statusId === statusId ? metadata?.transitionOptions : undefined
  const isAsking = unanswered !== question
  return {
    priorityOptions: metadata?.priorityOptions,
    assigneeOptions: metadata?.assigneeOptions,
    transitionOptions,
    canEdit: (field: keyof TicketEditMetadata['editableFields']) => metadata?.editableFields[field] ?? false,
    /** Whether Jira has yet to say what may be edited. */
    isLoading: isAsking && !metadata,
    areTransitionsLoading: isAsking && !transitionOptions,
  }
}

export type EditChoices = ReturnType<typeof useEditMetadata>
