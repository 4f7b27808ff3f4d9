/*
 * Fills an empty SQLite store with generated Jira and GitLab rows. Random values are drawn from
 * one seeded source, and ids are computed from row numbers, so a table can point to rows of
 * another without reading them back. The entries of `fill` run in the order they are written,
 * inside one transaction. Triggers are dropped before the first row and put back after the last,
 * when the full-text indexes are rebuilt in one go.
 */
import type { Database } from 'better-sqlite3'
import { DAY_MS } from '../../shared/dayMs'
import { Dice } from '../atlassian/dice'
import { writerFrom } from './words'

/**
 * Both ids serve as connection ids and as prefixes of row ids. The jobs use them too, so stored
 * rows are found under the same connection.
 */
export const JIRA = 'bench-jira'
export const GITLAB = 'bench-gitlab'

const PROJECTS = 4
const PEOPLE = 60
const SPRINTS = 20
const STATUSES = [
  { name: 'To do', category: 'todo' },
  { name: 'In progress', category: 'in_progress' },
  { name: 'In review', category: 'in_progress' },
  { name: 'Done', category: 'done' },
]
const LABELS = ['api', 'billing', 'customer', 'design', 'mobile', 'regression', 'security', 'web']

/**
 * Comments, events and commits pick their ticket below `tickets`, so smaller sizes still point to
 * rows that exist.
 */
export const benchSizes = {
  tickets: 20_000,
  commits: 100_000,
  events: 100_000,
  docs: 5_000,
  comments: 20_000,
}

/** Puts a few years of a busy company's work into a new store: the same rows in every run. */
export function fillStore(database: Database, sizes = benchSizes): void {
  // The fixed seed makes the rows repeatable, but only as long as the draws keep their order. One
  // more or one fewer draw shifts the values of the rows after it.
  const { pick, number, title, text } = writerFrom(new Dice(2025))
  // One prepared statement per table, built from the columns of its first row. Later rows of that
  // table need the same keys, so an empty value is passed as null and not left out. Values are
  // bound by name, so the order of the keys is free.
  const statements = new Map<string, ReturnType<Database['prepare']>>()
  const insert = (table: string, row: Record<string, string | number | null>) => {
    const columns = Object.keys(row)
    let statement = statements.get(table)
    if (!statement) {
      const values = columns.map(column => `@${column}`).join(', ')
      statement = database.prepare(`INSERT INTO ${table} (${columns.join(', ')}) VALUES (${values})`)
      statements.set(table, statement)
    }
    statement.run(row)
  }
  // Counts days from the start of 2022 and takes fractions: 1.5 gives 2022-01-02T12:00:00.000Z.
  // The strings have one length and one time zone, so comparing them as text compares the times.
  const days = (count: number) => new Date(Date.UTC(2022, 0, 1) + count * DAY_MS).toISOString()
  // Draws a moment within the first 1,200 days, in steps of a thousandth of a day. The latest
  // falls just before 15 April 2025.
  const day = () => days(number(1_200_000) / 1000)
  // Row numbers are dealt out to the projects in turn: row 5 belongs to project 2, as 5 % 4 + 1 =
  // 2.
  const project = (of: number) => `${JIRA}:project:${(of % PROJECTS) + 1}`
  const repository = (of: number) => `${GITLAB}:gitlab-project:${(of % PROJECTS) + 1}`
  const user = () => `${JIRA}:user:${number(PEOPLE)}`
  // The project's full id is part of the status id, so equally named statuses of two projects stay
  // apart.
  const status = (ofProject: string, index: number) => `${JIRA}:status:${ofProject}:${index}`
  // Agrees with `project` for the same number and gives no key twice. Ticket 5 becomes QM2-2, the
  // second ticket of project 2, and ticket 0 becomes QM1-1.
  const ticketKey = (ticket: number) => `QM${(ticket % PROJECTS) + 1}-${Math.floor(ticket / PROJECTS) + 1}`
  const mirrored = { connection_id: JIRA, provider_id: 'jira' }

  // Tables that others refer to come first: projects, statuses, sprints and people before tickets,
  // and tickets before their comments, events and commit links.
  const fill = {
    connections() {
      for (const [id, provider_id] of [
        [JIRA, 'jira'],
        [GITLAB, 'gitlab'],
      ] as const)
        insert('connections', {
          id,
          quartzmill_workspace_id: 'default',
          provider_id,
          display_name: provider_id,
          base_url: `https://${provider_id}.example`,
          status: 'connected',
          created_at: days(0),
          updated_at: days(0),
        })
    },
    projects() {
      for (let index = 0; index < PROJECTS; index++) {
        const id = project(index)
        const external_id = String(index + 1)
        // The title is drawn once, so the Jira project and the GitLab repository of one index
        // share their name. The flag is a number because better-sqlite3 does not bind booleans.
        const named = { name: title(), selected: 1 }
        const key = `QM${index + 1}`
        insert('projects', {
          ...mirrored,
          ...named,
          id,
          external_id,
          key,
          url: `https://jira.example/${key}`,
        })
        insert('gitlab_projects', {
          ...named,
          id: repository(index),
          connection_id: GITLAB,
          provider_id: 'gitlab',
          external_id,
          path_with_namespace: `quartz/mill-${index}`,
          web_url: `https://gitlab.example/quartz/mill-${index}`,
        })
        for (const [at, { name, category }] of STATUSES.entries()) {
          const statusId = status(id, at)
          insert('statuses', {
            ...mirrored,
            id: statusId,
            external_id: statusId,
            project_id: id,
            name,
            category,
          })
        }
        // A board column holds exactly one status, under the same id as the row inserted above.
        // The board itself is stored as JSON in `sync_metadata`.
        const columns = STATUSES.map(({ name }, at) => ({
          id: `${id}:column:${at}`,
          boardId: `${id}:board`,
          name,
          statusIds: [status(id, at)],
        }))
        const source = { providerId: 'jira', externalId: external_id, url: '' }
        const board = { id: `${id}:board`, source, projectId: id, name: 'Team', type: 'scrum', columns }
        insert('sync_metadata', {
          ...mirrored,
          id: `boards-${index}`,
          scope: `jira-boards:${id}`,
          metadata_json: JSON.stringify({
            projectId: id,
            projectKey: key,
            boards: [board],
            syncedAt: days(0),
          }),
          last_synced_at: days(0),
        })
        // Sprint numbers run on across projects: sprint 3 of the project at index 2 is 2 * 20 + 3
        // = 43. Of the 20 sprints, the first 18 are closed, the next is active and the last is
        // future. They last 14 days and adjoin each other, and the last ends on day 1,200, where
        // the span of `day` ends as well.
        for (let sprint = 0; sprint < SPRINTS; sprint++)
          insert('sprints', {
            ...mirrored,
            id: `${JIRA}:sprint:${index * SPRINTS + sprint}`,
            external_id: String(index * SPRINTS + sprint),
            project_id: id,
            url: `https://jira.example/sprints/${sprint}`,
            name: `Sprint ${sprint + 1}`,
            state: sprint < SPRINTS - 2 ? 'closed' : sprint === SPRINTS - 2 ? 'active' : 'future',
            starts_at: days(920 + sprint * 14),
            ends_at: days(934 + sprint * 14),
          })
      }
    },
    people() {
      for (let index = 0; index < PEOPLE; index++) {
        // Person 7 has the number 7 in both user tables, with the same name and email. Commits
        // build their author from that number too.
        const id = `${JIRA}:user:${index}`
        const person = { display_name: `Person ${index}`, email: `person${index}@quartz.example` }
        insert('users', { ...mirrored, ...person, id, external_id: id })
        insert('gitlab_users', {
          ...person,
          id: `${GITLAB}:gitlab-user:${index}`,
          connection_id: GITLAB,
          provider_id: 'gitlab',
          external_id: String(index),
          username: `person${index}`,
        })
      }
    },
    tickets() {
      for (let index = 0; index < sizes.tickets; index++) {
        const project_id = project(index)
        // Repeats the numbering from `projects`, so a ticket gets a sprint of its own project:
        // ticket 6 belongs to index 2 and draws from 40 to 59.
        const sprint = (index % PROJECTS) * SPRINTS + number(SPRINTS)
        const created_at = day()
        // The draws set the proportions: about six in ten tickets are in a sprint, half are done,
        // one in ten has no assignee, and a label is on about one ticket in five.
        insert('tickets', {
          ...mirrored,
          id: `${JIRA}:ticket:${index}`,
          external_id: String(index),
          project_id,
          sprint_id: number(10) < 6 ? `${JIRA}:sprint:${sprint}` : null,
          url: `https://jira.example/browse/${ticketKey(index)}`,
          key: ticketKey(index),
          title: title(),
          description_md: text(1 + number(8)),
          status_id: status(project_id, pick([0, 0, 1, 2, 3, 3, 3, 3])),
          assignee_id: number(10) ? user() : null,
          reporter_id: user(),
          priority: pick(['highest', 'high', 'medium', 'medium', 'low']),
          labels_json: JSON.stringify(LABELS.filter(() => number(5) === 0)),
          custom_fields_json: JSON.stringify({ jiraProjectKey: `QM${(index % PROJECTS) + 1}` }),
          created_at,
          updated_at: created_at > days(1100) ? created_at : day(),
        })
      }
    },
    comments() {
      for (let index = 0; index < sizes.comments; index++) {
        const id = `${JIRA}:comment:${index}`
        insert('comments', {
          ...mirrored,
          id,
          external_id: id,
          ticket_id: `${JIRA}:ticket:${number(sizes.tickets)}`,
          author_id: user(),
          body_md: text(1 + number(3)),
          created_at: day(),
        })
      }
    },
    events() {
      for (let index = 0; index < sizes.events; index++) {
        const ticket = number(sizes.tickets)
        // Leaves out the last status, so that `from + 1` always exists. A draw of 2 moves the
        // ticket from "In review" to "Done".
        const from = number(STATUSES.length - 1)
        const ticket_id = `${JIRA}:ticket:${ticket}`
        insert('ticket_status_events', {
          id: `${JIRA}:status-event:${ticket_id}:${index}:0`,
          connection_id: JIRA,
          ticket_id,
          history_id: String(index),
          item_index: 0,
          actor_user_id: user(),
          from_status_id: status(project(ticket), from),
          to_status_id: status(project(ticket), from + 1),
          to_status_category: STATUSES[from + 1]!.category,
          created_at: day(),
        })
      }
    },
    commits() {
      for (let index = 0; index < sizes.commits; index++) {
        // Eight hex digits of the index and 32 fixed characters make the 40 of a SHA-1. Index 255
        // starts with 000000ff, so the short form of eight characters is unique as well.
        const sha = `${index.toString(16).padStart(8, '0')}${'5eed'.repeat(8)}`
        const ticket = number(sizes.tickets)
        const linked = number(10) < 6
        // A linked commit carries the ticket's key in its title, which agrees with the link row
        // written below.
        const subject = linked ? `${ticketKey(ticket)} ${title()}` : title()
        const project_id = repository(index)
        const id = `${GITLAB}:git-commit:${(index % PROJECTS) + 1}:${sha}`
        const author = number(PEOPLE)
        const committed_at = day()
        insert('git_commits', {
          id,
          connection_id: GITLAB,
          project_id,
          sha,
          short_sha: sha.slice(0, 8),
          title: subject,
          message: number(3) ? subject : `${subject}\n\n${text(2)}`,
          author_name: `Person ${author}`,
          author_email: `person${author}@quartz.example`,
          author_user_id: `${GITLAB}:gitlab-user:${author}`,
          committed_at,
          parent_shas_json: '[]',
          web_url: `https://gitlab.example/quartz/mill/-/commit/${sha}`,
          synced_at: committed_at,
          lines_added: number(200),
          lines_deleted: number(80),
          lines_total: null,
        })
        // About six in ten commits get a link. The row is written directly, without parsing the
        // message.
        if (linked)
          insert('commit_ticket_links', {
            id: `link-${index}`,
            commit_id: id,
            ticket_id: `${JIRA}:ticket:${ticket}`,
            jira_key: ticketKey(ticket),
            link_source: 'message_parse',
            created_at: committed_at,
          })
      }
    },
    docs() {
      // About a quarter of the documents have no body, so rows with a null text occur as well.
      for (let index = 0; index < sizes.docs; index++)
        insert('confluence_docs', {
          id: `${JIRA}:confluence-doc:${index}`,
          connection_id: JIRA,
          provider_id: 'confluence',
          external_id: String(index),
          url: `https://jira.example/wiki/${index}`,
          title: title(),
          space_id: `QM${(index % PROJECTS) + 1}`,
          updated_at: day(),
          body_md: number(4) ? text(10 + number(60)) : null,
          version: 1,
        })
    },
  }
  // If anything throws, the transaction takes back the rows and the dropped triggers together. It
  // also spares a commit for each row.
  database.transaction(() => {
    const indexAll = stopIndexing(database)
    for (const table of Object.values(fill)) table()
    indexAll()
  })()
}

/** Indexing all texts at the end is ten times as fast as row by row. */
function stopIndexing(database: Database): () => void {
  // The list is read completely before the first drop, as it holds the only copy of the statements
  // that create the triggers again.
  const triggers = database
    .prepare<[], { name: string; sql: string }>(`SELECT name, sql FROM sqlite_schema WHERE type = 'trigger'`)
    .all()
  // This drops every trigger in the database, not just those that feed the indexes, so none fires
  // while the rows go in.
  for (const { name } of triggers) database.exec(`DROP TRIGGER ${name}`)
  return () => {
    for (const { sql } of triggers) database.exec(sql)
    // Writing 'rebuild' to the column named like the table is an FTS5 command: the index is built
    // anew from its content and no row is added.
    for (const index of ['tickets_fts', 'confluence_docs_fts', 'git_commits_fts'])
      database.exec(`INSERT INTO ${index} (${index}) VALUES ('rebuild')`)
  }
}
