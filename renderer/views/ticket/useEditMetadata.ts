import { useEffect, useState } from 'react'
import type { TicketEditMetadata } from '../../../shared/jiraTickets'

interface Loaded {
  ticketId: string
  /** The status that the transitions lead out of; none when they could not be loaded. */
  statusId?: string
  metadata?: TicketEditMetadata
}

/**
 * What Jira lets the user change on the ticket that is shown, asked again when its status changes. Until that
 * answer is there, and if it fails, the ticket's fields keep their permissions and only its transitions are
 * gone: somebody may be typing.
 */
export function useEditMetadata(ticketId: string, statusId: string) {
  const [loaded, setLoaded] = useState<Loaded>()

  useEffect(() => {
    let shown = true
    window.quartzMill.getJiraEditMetadata(ticketId).then(
      metadata => {
        if (shown) setLoaded({ ticketId, statusId, metadata })
      },
      () => {
        if (shown)
          setLoaded(last => (last?.ticketId === ticketId ? { ...last, statusId: undefined } : undefined))
      },
    )
    return () => {
      shown = false
    }
  }, [ticketId, statusId])

  const metadata = loaded?.ticketId === ticketId ? loaded.metadata : undefined
  return {
    priorityOptions: metadata?.priorityOptions,
    assigneeOptions: metadata?.assigneeOptions,
    transitionOptions: loaded?.statusId === statusId ? metadata?.transitionOptions : undefined,
    canEdit: (field: keyof TicketEditMetadata['editableFields']) => metadata?.editableFields[field] ?? false,
  }
}

export type EditChoices = ReturnType<typeof useEditMetadata>
