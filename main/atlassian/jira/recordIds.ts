/** The functions of this file make the ids of mirrored records: Jira's own ids, made distinct between connections. */

export const projectId = (connectionId: string, externalId: string) => `${connectionId}:project:${externalId}`

export const boardId = (connectionId: string, externalId: number | string) =>
  `${connectionId}:board:${externalId}`

export const sprintId = (connectionId: string, externalId: number | string) =>
  `${connectionId}:sprint:${externalId}`

/** Each project has its own row for a status that several use; `projectInternalId` is the mirrored project's id. */
export const statusId = (connectionId: string, projectInternalId: string, externalId: string) =>
  `${connectionId}:status:${projectInternalId}:${externalId}`

export const userId = (connectionId: string, accountId: string) => `${connectionId}:user:${accountId}`

/** A ticket's id is made from the number, which stays when its key changes. */
export const ticketId = (connectionId: string, externalId: string) => `${connectionId}:ticket:${externalId}`

export const commentId = (connectionId: string, externalId: string) => `${connectionId}:comment:${externalId}`

/** The id that Jira gave the record. */
export const externalIdOf = (recordId: string) => recordId.slice(recordId.lastIndexOf(':') + 1)
