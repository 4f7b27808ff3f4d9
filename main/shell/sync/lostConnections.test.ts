/*
 * Checks that a sync or check whose connection goes away in the middle of a request leaves none of
 * that connection's rows behind. Each case holds one request of the test site, disconnects or
 * replaces the connection while the request waits, then releases it and looks through the store.
 */
import { beforeEach, expect, test } from 'vitest'
import { confluenceRequests } from '../../../shared/confluence/confluence'
import { jiraRequests } from '../../../shared/jira/jira'
import { syncRequests } from '../../../shared/sync/sync'
import { connectTestWorkspace } from '../../atlassian/testing'
import { upsertConfluenceSpaces } from '../../store/confluence/confluenceSpaces'
import { listConnectionsFromDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { listSyncFreshnessForWorkspace } from '../../store/sync/syncFreshness'
import { openTestStore } from '../../store/testing/openTestStore'
import { replaceConnection } from '../connections/connectProvider'
import { ask } from '../testing'

const PROJECTS = 'GET /rest/api/3/project/search'
const SPACES = 'GET /wiki/api/v2/spaces'
const syncJira = () => ask(jiraRequests.jiraSync)
const syncNow = () => ask(syncRequests.syncNow)
const refreshDocs = () => ask(confluenceRequests.confluenceRefreshDocs)

beforeEach(() => void openTestStore())

/** Every table that keeps rows of a connection. */
function tablesWith(connectionId: string): unknown[] {
  // Table names are read from the schema, so a new table with a connection_id column is covered
  // without a change here. sync_runs is left out: a run may go on naming a connection that has
  // gone.
  const tables = getDb()
    .prepare(`SELECT m.name FROM sqlite_schema m JOIN pragma_table_info(m.name) c ON c.name = 'connection_id'
              WHERE m.type = 'table' AND m.name <> 'sync_runs'`)
    .pluck()
    .all()
  // A table name cannot be bound as a parameter, hence the interpolation; get gives undefined for
  // a table without a matching row, which filters it out.
  return tables.filter(table =>
    getDb().prepare(`SELECT 1 FROM ${table} WHERE connection_id = ?`).get(connectionId),
  )
}

test.each([
  { what: 'a Jira sync', sync: syncJira, step: PROJECTS },
  { what: 'a Confluence refresh', sync: refreshDocs, step: SPACES },
  {
    what: '"Sync now" that looks into Jira',
    sync: syncNow,
    step: 'POST /rest/api/3/search/jql',
    looks: true,
  },
  { what: '"Sync now" that syncs Jira', sync: syncNow, step: PROJECTS },
  { what: '"Sync now" that looks into Confluence', sync: syncNow, step: SPACES, looks: true },
  { what: '"Sync now" that syncs Confluence', sync: syncNow, step: 'GET /wiki/api/v2/pages' },
])('$what leaves no trace when its connection is removed or renewed', async ({ sync, step, looks }) => {
  for (const isRenewed of [false, true]) {
    openTestStore()
    const { site, connection, apiToken } = await connectTestWorkspace()
    await syncJira()
    site.addIssue()
    // Held only after the first full sync, which could otherwise get stuck on the same request.
    const request = site.hold(step)
    // The catch is attached at once, because a rejection while the test awaits something else
    // would count as unhandled.
    const syncing = sync().catch(() => {})
    await request.arrived
    const renewed = { ...connection, id: 'renewed', accountEmail: 'colleague@acme.example' }
    if (isRenewed) await replaceConnection(renewed, { apiToken })
    else await ask(jiraRequests.jiraDisconnect)
    // Something else that was under way stores a space after the connection has gone.
    if (!looks) upsertConfluenceSpaces(connection.id, [{ id: '1', key: 'LATE', name: '' }])
    request.release()
    await syncing

    const provider = step.includes('/wiki/') ? 'confluence' : 'jira'
    const rows = listSyncFreshnessForWorkspace('default')
    expect(rows.filter(({ providerId }) => providerId === provider)).toEqual([])
    expect(tablesWith(connection.id)).toEqual([])
    expect(listConnectionsFromDb()).toEqual(isRenewed ? [renewed] : [])
    const [run] = await ask(syncRequests.syncRunsList)
    // Losing the connection may end a run early, but must not be recorded as a failure.
    expect(run?.status).not.toBe('failed')
  }
})
