/*
 * Times the store's calls beside plain SQL that does the same work on the same kind of data. The
 * queries and the page of edits share one filled store; the first mirror, the removal and the
 * opening each bring their own folders. The app's functions take no database and work on the store
 * that is open, whereas the plain side gets its handle passed in, so the order of openStoreIn
 * calls decides what is measured.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { removeConnectionFromDb } from '../../../main/store/connections/connections'
import { closeDb, type Db, getDb } from '../../../main/store/database'
import { listTicketsForScope, searchTicketsFromDb } from '../../../main/store/jira/ticketQueries'
import { listTicketsFromDb, upsertTickets } from '../../../main/store/jira/tickets'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { filledDataFolder, newDataFolder, openStoreIn } from '../dataFolders'
import { benchSizes, JIRA } from '../fillStore'
import { compare, median, timeOf } from '../measure'
import type { Area, Row } from '../printArea'

const PAGE = 100
const ROUNDS = 15
const PROJECT = `${JIRA}:project:1`
/** All that a ticket's record holds, in one statement. */
const SELECT_PLAINLY = `
  SELECT tickets.*, statuses.name, statuses.category, sprints.name, assignees.*, reporters.*,
         (SELECT count(*) FROM comments WHERE ticket_id = tickets.id)
  FROM tickets LEFT JOIN statuses ON statuses.id = status_id LEFT JOIN sprints ON sprints.id = sprint_id
       LEFT JOIN users AS assignees ON assignees.id = assignee_id
       LEFT JOIN users AS reporters ON reporters.id = reporter_id
  WHERE tickets.connection_id = ? AND deleted_at IS NULL`

const WORDS = 'refund keyboard'

/** The single calls that the whole back end waits for, beside the plain SQL for the same rows. */
export async function benchStore(): Promise<Area> {
  const database = openStoreIn(filledDataFolder())
  const rows: Row[] = []
  // Adds a row in which the app's way may take up to twice as long as the plain one.
  const add = async (name: string, rounds: number, ours: () => unknown, plain: () => unknown) => {
    rows.push({ name, ...(await compare(rounds, ours, plain)), most: 2 })
  }

  const all = listTicketsFromDb(JIRA)
  const page = all.slice(0, PAGE)
  // Each round stores other texts, which the full-text index has to take in.
  let edition = 0
  // The number goes up with each call, so the title "Login" becomes "Login 1" in the first edition
  // and "Login 2" in the second, and no two editions share a text.
  const edited = (tickets: Ticket[]) => {
    edition += 1
    return tickets.map(ticket => ({ ...ticket, title: `${ticket.title} ${edition}` }))
  }
  // Thirty editions serve both sides of 15 rounds. The app's side takes them from the end, 30 down
  // to 16, the plain side from the front, 1 to 15, so neither writes a text that the other has
  // just stored.
  const editions = Array.from({ length: ROUNDS * 2 }, () => edited(page))
  // The rows are made ahead, which keeps the conversion out of the plain side's time.
  const editedRows = editions.map(tickets => tickets.map(toRow))
  await add(
    'store a page of 100 tickets',
    ROUNDS,
    () => upsertTickets(JIRA, editions.pop()!),
    () => writePlainly(database, editedRows.shift()!),
  )

  const list = database.prepare(`${SELECT_PLAINLY} ORDER BY updated_at DESC`)
  await add(
    'list all tickets',
    7,
    () => listTicketsFromDb(JIRA),
    () => list.all(JIRA),
  )

  // The limit of 50 is written into this statement and the row's name; listTicketsForScope is
  // given none from here.
  const scoped = database.prepare(
    `${SELECT_PLAINLY} AND tickets.project_id = ? ORDER BY updated_at DESC LIMIT 50`,
  )
  await add(
    "list a project's newest 50",
    ROUNDS,
    () => listTicketsForScope({ connectionId: JIRA, projectId: PROJECT }),
    () => scoped.all(JIRA, PROJECT),
  )

  // The inner query picks the 25 best matches by rank. Full-text search takes two bare words as
  // both required, so a ticket needs "refund" as well as "keyboard".
  const search = database.prepare(`
    ${SELECT_PLAINLY} AND tickets.rowid IN (
      SELECT rowid FROM tickets_fts WHERE tickets_fts MATCH ? ORDER BY rank LIMIT 25)`)
  await add(
    'search by keywords',
    ROUNDS,
    () => searchTicketsFromDb({ query: WORDS, connectionId: JIRA }),
    () => search.all(JIRA, WORDS),
  )

  // These come last, because they open other folders while the statements above belong to the
  // first one. They run one after another, in the order of the array.
  rows.push(await firstMirror(all), await removal(), await opening())
  return {
    title: `Store: ${describeSizes()}`,
    plainly: 'plain SQL',
    rows,
  }
}

async function firstMirror(tickets: Ticket[]): Promise<Row> {
  // 250 tickets would make three pages, of 100, 100 and 50. Without tickets there are no pages, so
  // writePlainly never gets an empty one.
  const pages = Array.from({ length: Math.ceil(tickets.length / PAGE) }, (_, index) =>
    tickets.slice(index * PAGE, (index + 1) * PAGE),
  )
  const pagesOfRows = pages.map(page => page.map(toRow))
  const times = { ours: [] as number[], plain: [] as number[] }
  // Both sides start each round in a folder of their own, or the second would update the tickets
  // that the first had stored.
  for (let round = 0; round < 3; round += 1) {
    openStoreIn(newDataFolder())
    times.ours.push(
      await timeOf(() => {
        for (const page of pages) upsertTickets(JIRA, page)
      }),
    )
    const database = openStoreIn(newDataFolder())
    times.plain.push(
      await timeOf(() => {
        for (const rows of pagesOfRows) writePlainly(database, rows)
      }),
    )
  }
  return {
    name: 'store all tickets, page by page',
    ours: median(times.ours),
    plain: median(times.plain),
    most: 2,
  }
}

/**
 * A removal uses up its data, so every single one gets a filled folder again. Filling and opening
 * lie outside the timed part.
 */
async function removal(): Promise<Row> {
  const times = { ours: [] as number[], plain: [] as number[] }
  for (let round = 0; round < 3; round += 1) {
    openStoreIn(filledDataFolder())
    times.ours.push(await timeOf(() => removeConnectionFromDb(JIRA)))
    const database = openStoreIn(filledDataFolder())
    times.plain.push(await timeOf(() => removePlainly(database)))
  }
  return { name: 'remove the Jira connection', ours: median(times.ours), plain: median(times.plain), most: 2 }
}

async function opening(): Promise<Row> {
  const folder = filledDataFolder()
  openStoreIn(folder)
  // Closes what openStoreIn left open, so that the first getDb below has to open the file too.
  closeDb()
  // SQLite puts off reading a file until a statement needs it. The count makes the plain side
  // really read it.
  const openPlainly = () => {
    const database = new Database(join(folder, 'quartzmill.sqlite'))
    database.prepare('SELECT count(*) FROM connections').get()
    database.close()
  }
  const times = await compare(
    ROUNDS,
    () => {
      getDb()
      closeDb()
    },
    openPlainly,
  )
  return { name: 'open and close the file', ...times }
}

/**
 * The keys serve writePlainly as column names and as parameter names, so each must be a column of
 * tickets. Whatever is missing becomes null, since better-sqlite3 refuses to bind undefined.
 */
function toRow(ticket: Ticket) {
  return {
    id: ticket.id,
    connection_id: JIRA,
    project_id: ticket.projectId,
    sprint_id: ticket.sprint?.id ?? null,
    provider_id: 'jira',
    external_id: ticket.source.externalId,
    url: ticket.source.url,
    key: ticket.key,
    title: ticket.title,
    description_md: ticket.description.body,
    status_id: ticket.status.id,
    assignee_id: ticket.assignee?.id ?? null,
    reporter_id: ticket.reporter?.id ?? null,
    priority: ticket.priority ?? null,
    labels_json: JSON.stringify(ticket.labels),
    custom_fields_json: JSON.stringify(ticket.customFields),
    created_at: ticket.createdAt,
    updated_at: ticket.updatedAt,
  }
}

/**
 * Inserts the rows or overwrites those with the same id, all in one transaction. The columns are
 * read from the first row: the others must have the same keys, and an empty list throws.
 */
function writePlainly(database: Db, rows: ReturnType<typeof toRow>[]): void {
  const columns = Object.keys(rows[0]!)
  const write = database.prepare(`
    INSERT INTO tickets (${columns.join(', ')}) VALUES (${columns.map(column => `@${column}`).join(', ')})
    ON CONFLICT (id) DO UPDATE SET ${columns.map(column => `${column} = excluded.${column}`).join(', ')}`)
  database.transaction(() => {
    for (const row of rows) write.run(row)
  })()
}

/**
 * Looks up every table with a connection_id column and deletes the connection's rows there. A new
 * table with such a column is included without a change here.
 */
function removePlainly(database: Db): void {
  const tables = database
    .prepare<[], string>(`
      SELECT tables.name FROM sqlite_schema AS tables, pragma_table_info(tables.name) AS columns
      WHERE tables.type = 'table' AND columns.name = 'connection_id'`)
    .pluck()
    .all()
  // Table names can't be bound as parameters, so they are put into the text; they come from the
  // database's own schema.
  database.transaction(() => {
    for (const table of tables) database.prepare(`DELETE FROM ${table} WHERE connection_id = ?`).run(JIRA)
  })()
}

function describeSizes(): string {
  const { tickets, commits, events, docs } = benchSizes
  const count = (size: number, what: string) => `${size.toLocaleString('en')} ${what}`
  return [
    count(tickets, 'tickets'),
    count(commits, 'commits'),
    count(events, 'status events'),
    count(docs, 'pages'),
  ].join(', ')
}
