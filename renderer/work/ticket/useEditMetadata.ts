import type { TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import { useNewestReply } from '../../foundation/useNewestReply'

/**
 * What Jira lets the user change on the ticket that is shown, asked again when its status changes. Until that
 * answer is there, and if it fails, the ticket's fields keep their permissions and only its transitions are
 * gone: somebody may be typing.
 */
export function useEditMetadata(ticketId: string, statusId: string) {
  const loaded = useNewestReply(
    `${ticketId} ${statusId}`,
    async () => ({ ticketId, statusId, metadata: await window.quartzMill.getJiraEditMetadata(ticketId) }),
    { keepLast: true },
  )
  const metadata = loaded?.ticketId === ticketId ? loaded.metadata : undefined
  return {
    priorityOptions: metadata?.priorityOptions,
    assigneeOptions: metadata?.assigneeOptions,
    transitionOptions: loaded?.statusId === statusId ? metadata?.transitionOptions : undefined,
    canEdit: (field: keyof TicketEditMetadata['editableFields']) => metadata?.editableFields[field] ?? false,
  }
}

export type EditChoices = ReturnType<typeof useEditMetadata>
