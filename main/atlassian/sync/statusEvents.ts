import { statusCategoryFromDb } from '../../store/jira/jiraStatuses'
import type { TicketStatusEvent } from '../../store/jira/statusEvents'
import type { JiraHistory } from '../jira/histories'
import { statusId, userId } from '../jira/recordIds'

/** The moves to another status among a ticket's changes. */
export function parseStatusEventsFromHistories(
  connectionId: string,
  ticketId: string,
  projectId: string,
  histories: readonly JiraHistory[],
): TicketStatusEvent[] {
  return histories.flatMap(({ id: historyId, author, created, items = [] }) =>
    items.flatMap(({ field, from, to }, itemIndex): TicketStatusEvent[] => {
      if (field !== 'status' || !to) return []
      const toStatusId = statusId(connectionId, projectId, to)
      return [
        {
          id: `${connectionId}:status-event:${ticketId}:${historyId}:${itemIndex}`,
          connectionId,
          ticketId,
          historyId,
          itemIndex,
          actorUserId: author?.accountId ? userId(connectionId, author.accountId) : undefined,
          fromStatusId: from ? statusId(connectionId, projectId, from) : undefined,
          toStatusId,
          toStatusCategory: statusCategoryFromDb(toStatusId),
          createdAt: created,
        },
      ]
    }),
  )
}
