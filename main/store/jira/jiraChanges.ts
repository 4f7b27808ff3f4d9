import { inOneReading, statement } from '../database'

export interface JiraChanges {
  changedTicketIds: string[]
  goneTicketIds: string[]
  /** Whether any project, sprint or board has changed. */
  listsChanged: boolean
}

/** Beyond so many, all tickets are read as fast as those that changed. */
const MOST_TICKETS = 1000

const CHANGED_TICKETS = `
  SELECT tickets.id, deleted_at IS NOT NULL AS isGone
  FROM jira_changes CROSS JOIN tickets ON tickets.id = jira_changes.id
  WHERE jira_changes.connection_id = ? AND kind = 'ticket' LIMIT ${MOST_TICKETS + 1}`

const CHANGED_NAMES = `SELECT id FROM jira_changes WHERE connection_id = @connectionId AND kind = 'name'`

const TICKETS_WITH_CHANGED_NAMES = `
  SELECT id FROM tickets
  WHERE connection_id = @connectionId AND deleted_at IS NULL AND (
    sprint_id IN (${CHANGED_NAMES}) OR status_id IN (${CHANGED_NAMES})
    OR assignee_id IN (${CHANGED_NAMES}) OR reporter_id IN (${CHANGED_NAMES}))
  LIMIT ${MOST_TICKETS + 1}`

const HAS_KIND = 'SELECT EXISTS (SELECT 1 FROM jira_changes WHERE connection_id = ? AND kind = ?)'

/**
 * True once another program has written to the file since the changes were last forgotten. It may be a second copy of the
 * application, which notes its changes for itself.
 */
const HAS_FOREIGN_CHANGES = `
  SELECT data_version <> (SELECT data_version FROM jira_changes_begin) FROM pragma_data_version`

/**
 * What has changed since the changes were last forgotten. Nothing when all is to be read: so much has changed, or nobody
 * knows what.
 */
export function findJiraChanges(connectionId: string): JiraChanges | undefined {
  if (statement<0 | 1>(HAS_FOREIGN_CHANGES).pluck().get()) return undefined
  const has = (kind: string) => statement<0 | 1>(HAS_KIND).pluck().get(connectionId, kind) === 1
  return inOneReading(() => {
    const tickets = statement<{ id: string; isGone: 0 | 1 }>(CHANGED_TICKETS).all(connectionId)
    const named = has('name')
      ? statement<string>(TICKETS_WITH_CHANGED_NAMES).pluck().all({ connectionId })
      : []
    const here = tickets.flatMap(({ id, isGone }) => (isGone ? [] : id))
    const changed = new Set([...here, ...named])
    const goneTicketIds = tickets.flatMap(({ id, isGone }) => (isGone ? id : []))
    if (changed.size + goneTicketIds.length > MOST_TICKETS) return undefined
    return { changedTicketIds: [...changed], goneTicketIds, listsChanged: has('list') }
  })
}

/** To be called once the page knows of the changes. */
export function forgetJiraChanges(connectionId: string): void {
  statement('DELETE FROM jira_changes WHERE connection_id = ?').run(connectionId)
  statement(`
    UPDATE jira_changes_begin SET data_version = version.data_version FROM pragma_data_version AS version`).run()
}
