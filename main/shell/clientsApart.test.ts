/*
 * Fills two workspaces of one store with a record in nearly every table, alpha's saying "heron
 * secret" and beta's "gull". Reading channels and brainstorm tools are then asked from each
 * workspace, and the answers are searched for the word "secret". Alpha has to get it from many of
 * them, which shows that the questions do reach the rows; beta must get it from none. Tables and
 * columns come from the live schema, so a new table is filled and covered too, as long as its
 * columns fit the rules in `fill` or get an entry in VALUES.
 */
import { expect, test } from 'vitest'
import { requests } from '../../shared/contract'
import type { Request } from '../../shared/request'
import { callTool } from '../assistant/tools/testing'
import { brainstormTools } from '../assistant/tools/toolSets'
import { upsertConnectionToDb } from '../store/connections/connections'
import { getDb } from '../store/database'
import { openTestStore } from '../store/testing/openTestStore'
import { setActiveWorkspaceId } from '../store/workspaces/workspaceContext'
import { createWorkspaceInDb } from '../store/workspaces/workspaces'
import { ask } from './testing'

/**
 * Tables that get no row. `_fts` and `_vec` match anywhere in a name, the others at its start, and
 * `connections` only as the whole name, since storeClient writes that table itself.
 */
const NOT_OF_A_CLIENT = /^sqlite|_fts|_vec|^user_pref|^credential|^quartzmill|^connections$|^cloud|^sync_meta/
/**
 * A table that matches gets the GitLab connection's ids, any other one Jira's.
 */
const OF_GITLAB = /^git|^commit|^mr_/
/**
 * The columns that can't hold any text, with what they hold here. A table's name stands before a column that others
 * have too.
 */
const VALUES: Record<string, unknown> = {
  deleted_at: null,
  suppressed: 0,
  uncounted: 0,
  sha: 'a'.repeat(40),
  short_sha: 'a'.repeat(8),
  priority: 'high',
  category: 'in_progress',
  to_status_category: 'done',
  role: 'user',
  mirror_status: 'none',
  link_source: 'manual',
  freshness: 'up_to_date',
  trigger: 'manual',
  scope_type: 'provider',
  transcription_provider: null,
  custom_fields_json: '{}',
  evidence_json: '{}',
  summary_json: '{}',
  pending_summary_json: '{}',
  'sprints.state': 'active',
  'risk_flags.state': 'open',
  'gitlab_merge_requests.state': 'opened',
  'agent_proposals.state': 'pending',
  'agent_proposals.kind': 'comment',
  'risk_flags.kind': 'stuck_ticket',
  'sync_runs.status': 'success',
  'brainstorm_sessions.status': 'active',
}

interface Column {
  name: string
  type: string
}

/** One record in every table, all of which say `text`, for a client's workspace with Jira and GitLab. */
function storeClient(name: string, text: string): string {
  const workspace = createWorkspaceInDb(getDb(), name).id
  // The ids built here, such as alpha-jira, are the ones that `fill` repeats in each row.
  for (const providerId of ['jira', 'gitlab'])
    upsertConnectionToDb({
      id: `${name}-${providerId}`,
      providerId,
      displayName: providerId,
      status: 'connected',
      quartzmillWorkspaceId: workspace,
    })
  const tables = getDb().prepare(`SELECT name FROM sqlite_schema WHERE type = 'table'`).pluck().all()
  for (const table of (tables as string[]).filter(one => !NOT_OF_A_CLIENT.test(one))) {
    const provider = OF_GITLAB.test(table) ? 'gitlab' : 'jira'
    const fill = (column: string) => {
      // The name with its table is tried first. Looking with `in` lets an entry whose value is
      // null, such as deleted_at, count as found.
      const key = [`${table}.${column}`, column].find(one => one in VALUES)
      if (key) return VALUES[key]
      if (column === 'provider_id') return provider
      if (/^(quartzmill_)?workspace_id$/.test(column)) return workspace
      // A prefix decides before the table does: gitlab_connection_id is alpha-gitlab even in a
      // table of Jira's.
      if (column.endsWith('connection_id')) return `${name}-${/^(jira|gitlab)/.exec(column)?.[0] ?? provider}`
      if (column === 'id') return `${name}-${provider}:${table}`
      // These must equal what the `id` rule above gives the rows of the project tables:
      // alpha-jira:projects and alpha-gitlab:gitlab_projects.
      if (column === 'project_id')
        return `${name}-${provider}:${provider === 'jira' ? '' : 'gitlab_'}projects`
      if (column === 'commit_id') return `${name}-gitlab:git_commits`
      // ticket_id becomes alpha-jira:tickets and status_id alpha-jira:statuses. A longer name that
      // ends the same way is treated alike.
      const [, owner] = /(ticket|sprint|status)_id$/.exec(column) ?? []
      if (owner) return `${name}-jira:${owner}${owner === 'status' ? 'es' : 's'}`
      if (column.endsWith('key')) return `${name.toUpperCase()}-1`
      if (column.endsWith('_json')) return '[]'
      return column.endsWith('_at') ? new Date().toISOString() : text
    }
    const columns = getDb().prepare('SELECT name, type FROM pragma_table_info(?)').all(table) as Column[]
    // Only the bare column name is looked up here, so an INTEGER column listed in VALUES as
    // `table.column` would still get 1.
    const values = columns.map(({ name: column, type }) =>
      type === 'INTEGER' && !(column in VALUES) ? 1 : fill(column),
    )
    getDb()
      .prepare(
        `INSERT INTO ${table} (${columns.map(column => column.name)}) VALUES (${values.map(() => '?')})`,
      )
      .run(...values)
  }
  return workspace
}

const READING = /list|search|get|query|pulse/i
const ASKING_OTHERS = /models|voices|capabilities|permission/i
/**
 * Tried in this order: a channel whose fields are all optional is asked with an empty object, not
 * with the query.
 */
const INPUTS = [undefined, {}, { query: 'heron', limit: 10 }, { timeScope: '90d' }]
/**
 * The ids are those of alpha's rows, so beta asks for alpha's records by their very ids.
 */
const TOOL_INPUT = {
  query: 'heron',
  nameOrEmail: 'heron',
  since: '2020-01-01',
  timeScope: '90d',
  ticketRef: 'ALPHA-1',
  ticketKey: 'ALPHA-1',
  sha: 'a'.repeat(40),
  docId: 'alpha-jira:confluence_docs',
  sprintId: 'alpha-jira:sprints',
  projectId: 'alpha-jira:projects',
  includeComments: true,
  jiraProjectId: 'alpha-jira:projects',
  gitlabProjectId: 'alpha-gitlab:gitlab_projects',
}

/**
 * Asks all channels that need no id, and all tools, and names those that tell the shown workspace the heron's secret.
 */
async function whoTells(): Promise<string[]> {
  const told: [name: string, answer: unknown][] = []
  for (const [name, entry] of Object.entries<Request>(requests)) {
    const input = INPUTS.find(one => entry.input.safeParse(one).success)
    // The search above gives undefined both for a channel that takes undefined and for one that
    // takes none of the inputs, so the input is parsed again. A failed request is kept as text and
    // searched as well.
    if (READING.test(name) && !ASKING_OTHERS.test(name) && entry.input.safeParse(input).success)
      told.push([name, await ask<Request>(entry, input).catch(String)])
  }
  for (const { definition } of brainstormTools)
    told.push([definition.function.name, await callTool(definition.function.name, TOOL_INPUT)])
  return told.filter(([, answer]) => JSON.stringify(answer).includes('secret')).map(([name]) => name)
}

test("no list, search or tool tells one client's workspace of another's", async () => {
  openTestStore()
  const [alpha, beta] = [storeClient('alpha', 'heron secret'), storeClient('beta', 'gull')]
  setActiveWorkspaceId(alpha)
  // Without this floor the empty list for beta would also pass if nothing had been asked or
  // stored.
  expect((await whoTells()).length).toBeGreaterThan(35)
  setActiveWorkspaceId(beta)
  expect(await whoTells()).toEqual([])
})
