/*
 * Checks what the result of a sync tells about changed tickets, gone tickets and changed lists.
 * The first test makes one change after another to the same site and expects each to be told once.
 * The others cover a run that is cancelled halfway and a database file that something else has
 * written to.
 */
import Database from 'better-sqlite3'
import { expect, test } from 'vitest'
import { databaseFile } from '../../store/database'
import { connectMirror } from './testing'

const NOON = '2026-03-01T12:00:00.000Z'
const NOTHING = { changedTicketIds: [], goneTicketIds: [], listsChanged: false }

test('a sync tells what it changed, not what it read again', async () => {
  const { site, connection, progress, sync } = await connectMirror()
  const planned = site.addIssue({ sprintIds: [1] })
  const other = site.addIssue({ statusId: '10001' })
  const old = site.addIssue({ created: NOON, updated: NOON })
  // Builds the id under which the store keeps a ticket, from the connection's id and Jira's own.
  const idOf = ({ id }: { id: string }) => `${connection.id}:ticket:${id}`
  const syncAll = () => sync({ includeComments: true })
  const all = [planned, other, old].map(idOf)

  expect(new Set((await syncAll()).changedTicketIds)).toEqual(new Set(all))
  // Two tickets are read again here, yet none of them is told of, because nothing about them
  // differs.
  expect(await syncAll()).toMatchObject({ ticketsSynced: 2, ...NOTHING })
  expect(progress.at(-1)).toMatchObject({ phase: 'complete', ...NOTHING })

  // Moves `updated` along with the fields, as Jira does. The cases that don't use it change
  // something while every ticket keeps its time.
  const edit = (issue: typeof planned, fields: Partial<typeof planned>) =>
    Object.assign(issue, fields, { updated: new Date().toISOString() })
  const [sprint, status, person] = [site.sprints[0]!, site.statuses[1]!, site.account]
  // The cases run in this order on one site, and some need what an earlier one left: a ticket has
  // to join the sprint before it can leave it, and the deletion comes last because the person's
  // name is expected to touch all three tickets.
  const cases: [what: string, change: () => unknown, told: object][] = [
    [
      'a title',
      () => edit(other, { summary: 'New' }),
      { changedTicketIds: [idOf(other)], listsChanged: false },
    ],
    [
      "a sprint's state",
      () => Object.assign(sprint, { goal: 'Ship' }),
      { changedTicketIds: [], listsChanged: true },
    ],
    [
      "a sprint's name",
      () => Object.assign(sprint, { name: 'Spring' }),
      { changedTicketIds: [idOf(planned)] },
    ],
    ["a status's name", () => Object.assign(status, { name: 'Doing' }), { changedTicketIds: [idOf(other)] }],
    [
      'a ticket that joins others in their sprint',
      () => edit(other, { sprintIds: [1] }),
      { changedTicketIds: [idOf(other)] },
    ],
    [
      'a ticket that leaves its sprint to the others',
      () => edit(other, { sprintIds: [] }),
      { changedTicketIds: [idOf(other)] },
    ],
    [
      'a closed sprint that a ticket has left',
      () => {
        site.sprints.push({ ...sprint, id: 2, state: 'closed' })
        // The ticket's `updated` stays as it was, so its time doesn't give the change away.
        other.sprintIds = [2]
      },
      { changedTicketIds: [idOf(other)] },
    ],
    [
      'a deleted comment, also when the ticket was told of before',
      async () => {
        const body = { type: 'doc' }
        const comment = { id: '1', authorId: person.accountId, body, created: NOON, updated: NOON }
        edit(other, { comments: [comment] })
        // This run stores the comment, so that there is one to delete.
        await syncAll()
        edit(other, { comments: [] })
        // This run takes in the ticket's new time without reading comments. The deleted comment is
        // then all that is left for the sync in the loop to tell.
        await sync()
      },
      { changedTicketIds: [idOf(other)] },
    ],
    ["a person's name", () => Object.assign(person, { displayName: 'Robin F.' }), { changedTicketIds: all }],
    ['a deletion', () => site.issues.pop(), { changedTicketIds: [], goneTicketIds: [idOf(old)] }],
  ]
  for (const [what, change, told] of cases) {
    await change()
    // A result without `changedTicketIds` is taken as an empty list. Fields that a case doesn't
    // name in `told` go unchecked.
    const { changedTicketIds = [], ...result } = await syncAll()
    expect({ what, ...result, changedTicketIds: changedTicketIds.toSorted() }).toMatchObject({
      what,
      ...told,
    })
    // A second sync with no change in between has nothing to tell, so no change is told twice.
    expect(await syncAll()).toMatchObject(NOTHING)
  }
})

test('what a stopped sync changed is told by the next one', async () => {
  const { site, connection, cancel, sync } = await connectMirror()
  await sync()
  const { id } = site.addIssue()
  // Holds the run at its request for the sprint's issues, so that the cancellation falls in the
  // middle of it.
  const held = site.hold(/^GET .*\/sprint\/1\/issue/)
  const stopped = sync()
  await held.arrived
  cancel()
  // The request is let go after the cancellation and before the run is awaited, since the run
  // can't get past it otherwise.
  held.release()
  expect(await stopped).toMatchObject({ cancelled: true })
  expect(await sync()).toMatchObject({ changedTicketIds: [`${connection.id}:ticket:${id}`] })
})

test('all is read again once a second copy of the application has written to the file', async () => {
  const { site, sync } = await connectMirror()
  site.addIssue()
  await sync()
  // A connection of its own to the same file writes past the application's store, as a second
  // process would.
  const copy = new Database(databaseFile())
  copy.exec(`UPDATE tickets SET title = 'From the other copy'`)
  copy.close()
  // The missing field means that the changes aren't known, which is not the same as an empty list.
  // The sync after it can tell them again.
  expect(await sync()).not.toHaveProperty('changedTicketIds')
  expect(await sync()).toMatchObject(NOTHING)
})
