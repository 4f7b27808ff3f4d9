import type { Database } from 'better-sqlite3'
import { syncScopes } from '../sync/syncScopes'

/** "name" stands for a sprint, a status or a person whose name tickets show, "list" for a project, a sprint or a board. */
type ChangeKind = 'ticket' | 'name' | 'list'

/** SQLite's "data_version" is another number whenever another program has written to the file. */
const CHANGES_TABLES = `
  CREATE TEMP TABLE jira_changes_begin AS SELECT data_version FROM pragma_data_version;
  CREATE TEMP TABLE jira_changes (
    connection_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    id TEXT NOT NULL,
    PRIMARY KEY (connection_id, kind, id)
  ) WITHOUT ROWID`

interface WatchedWrite {
  write: string
  /** The condition on which a write is a change. Without it, every such write is one. */
  when?: string
  kind: ChangeKind
  id?: string
}

const differs = (...columns: string[]) => columns.map(name => `old.${name} IS NOT new.${name}`).join(' OR ')
const isOf = (scope: string) => `substr(new.scope, 1, ${scope.length}) = '${scope}'`
const RETURNS_OR_GOES = '(old.deleted_at IS NULL) <> (new.deleted_at IS NULL)'
const TICKET_CHANGES = differs(
  'project_id',
  'sprint_id',
  'url',
  'key',
  'title',
  'description_md',
  'status_id',
  'assignee_id',
  'reporter_id',
  'priority',
  'labels_json',
  'custom_fields_json',
  'former_sprints_json',
  'created_at',
  'updated_at',
)
const watchedWrites: WatchedWrite[] = [
  { write: 'INSERT ON tickets', kind: 'ticket' },
  { write: 'UPDATE ON tickets', when: `${TICKET_CHANGES} OR ${RETURNS_OR_GOES}`, kind: 'ticket' },
  // A ticket tells how many comments it has, once they were read.
  { write: 'INSERT ON comments', kind: 'ticket', id: 'new.ticket_id' },
  { write: 'DELETE ON comments', kind: 'ticket', id: 'old.ticket_id' },
  {
    write: 'INSERT ON sync_metadata',
    when: isOf(syncScopes.comments),
    kind: 'ticket',
    id: `substr(new.scope, ${syncScopes.comments.length + 1})`,
  },

  { write: 'UPDATE ON users', when: differs('display_name', 'email', 'avatar_url'), kind: 'name' },
  { write: 'INSERT ON statuses', kind: 'name' },
  { write: 'UPDATE ON statuses', when: differs('name', 'category'), kind: 'name' },
  { write: 'INSERT ON sprints', kind: 'name' },
  { write: 'UPDATE ON sprints', when: differs('name'), kind: 'name' },
  { write: 'DELETE ON sprints', kind: 'name', id: 'old.id' },

  { write: 'INSERT ON sprints', kind: 'list' },
  {
    write: 'UPDATE ON sprints',
    when: differs('project_id', 'url', 'name', 'state', 'starts_at', 'ends_at', 'goal'),
    kind: 'list',
  },
  { write: 'DELETE ON sprints', kind: 'list', id: 'old.id' },
  { write: 'INSERT ON projects', kind: 'list' },
  {
    write: 'UPDATE ON projects',
    when: `${differs('url', 'key', 'name', 'project_type_key', 'selected')} OR ${RETURNS_OR_GOES}`,
    kind: 'list',
  },
  { write: 'INSERT ON sync_metadata', when: isOf(syncScopes.boards), kind: 'list' },
  {
    write: 'UPDATE ON sync_metadata',
    when: `${isOf(syncScopes.boards)} AND old.metadata_json -> 'boards' IS NOT new.metadata_json -> 'boards'`,
    kind: 'list',
  },
]

/**
 * Notes which of Jira's records are changed by whatever writes them, for as long as the file is open. Most writes of a
 * sync bring what is there already, and change nothing.
 */
export function watchJiraChanges(database: Database): void {
  database.exec(CHANGES_TABLES)
  for (const [index, { write, when = 'true', kind, id = 'new.id' }] of watchedWrites.entries()) {
    const row = write.startsWith('DELETE') ? 'old' : 'new'
    database.exec(`
      CREATE TEMP TRIGGER jira_changes_${index} AFTER ${write} WHEN ${when} BEGIN
        INSERT INTO jira_changes VALUES (${row}.connection_id, '${kind}', ${id}) ON CONFLICT DO NOTHING;
      END`)
  }
}
