import type { Comment, Ticket } from '../../../../shared/jira/jiraTickets'

/** What the model sees of each ticket in a list. */
export function summarizeTicket(ticket: Ticket) {
  const { id, key, title, status, assignee, priority, sprint, labels, updatedAt } = ticket
  return {
    id,
    key,
    title,
    status: status.name,
    statusCategory: status.category,
    assignee: assignee?.displayName,
    priority,
    sprint: sprint?.name,
    labels,
    updatedAt,
  }
}

/** What the model sees of a ticket that it asked for. */
export function serializeTicket(ticket: Ticket) {
  const { id, key, title, description, status, assignee, reporter, priority, labels, sprint } = ticket
  const { source, createdAt, updatedAt, commentCount, customFields } = ticket
  return {
    id,
    key,
    title,
    description: description.body,
    status,
    assignee,
    reporter,
    priority,
    labels,
    sprint,
    url: source.url,
    createdAt,
    updatedAt,
    commentCount,
    customFields: Object.keys(customFields).length ? customFields : undefined,
  }
}

const MOST_COMMENTS = 20

/** What the model sees of a ticket's comments: the newest, in the order in which they were written. */
export function capComments(comments: readonly Comment[]) {
  const omitted = Math.max(0, comments.length - MOST_COMMENTS)
  return {
    comments: comments.slice(omitted).map(({ id, author, body, createdAt }) => {
      return { id, author: author.displayName, body: body.body, createdAt }
    }),
    olderCommentsOmitted: omitted || undefined,
  }
}
