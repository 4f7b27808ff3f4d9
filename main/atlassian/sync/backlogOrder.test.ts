/*
 * Compares the order of the mirrored tickets with that of a simulated Jira site after syncs, moves
 * and failures. Each test begins with a project that was synced once, changes the site or moves a
 * ticket, syncs again and reads the ranks from the local store.
 */
import { expect, test } from 'vitest'
import type { AskedRequest } from '../../../test/atlassian/site'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import type { Reply } from '../../../test/support/site/interceptions'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { rankCachedJiraTicket } from '../tickets/rankCachedTicket'
import { connectMirror } from './testing'

/**
 * Tells the query for the backlog order from other requests, so that a test can delay or fail that
 * one alone.
 */
const asksForOrder = ({ body }: AskedRequest) => String(body.jql).includes('Rank')
const [TO_DO, DONE] = ['10000', '10002']

/** Connects a project whose newest tickets are the last in Jira's backlog, but for one that was done long ago. */
async function connectBacklog() {
  const mirror = await connectMirror()
  const { site, connection } = mirror
  for (let day = 1; day <= 5; day += 1)
    site.addIssue({ updated: `2026-03-0${day}T12:00:00.000Z`, statusId: day === 2 ? DONE : TO_DO })
  await mirror.sync()
  // Tickets without a rank are outside the backlog and left out. Ranks are compared as numbers,
  // since as text "10" would come before "9".
  const order = () =>
    listTicketsFromDb(connection.id)
      .filter(({ customFields }) => customFields.rank)
      .sort((a, b) => Number(a.customFields.rank) - Number(b.customFields.rank))
      .map(({ key }) => key)
  const idOf = (key: string) => `${connection.id}:ticket:${site.issues.find(issue => issue.key === key)!.id}`
  const moveBefore = (key: string, next: string) =>
    rankCachedJiraTicket({ ticketId: idOf(key), beforeTicketId: idOf(next) })
  return { ...mirror, order, moveBefore }
}

/**
 * A done ticket still counts as long as it is in a sprint.
 */
const inJira = ({ issues }: AtlassianSite) =>
  issues
    .filter(({ statusId, sprintIds }) => statusId !== DONE || sprintIds.length)
    .sort((a, b) => a.rank - b.rank)
    .map(({ key }) => key)

test("the backlog stands in Jira's order, whoever arranged it", async () => {
  const { site, sync, order, moveBefore } = await connectBacklog()
  expect(order()).toEqual(['QM-1', 'QM-3', 'QM-4', 'QM-5'])

  await moveBefore('QM-5', 'QM-1')
  expect(order()).toEqual(['QM-5', 'QM-1', 'QM-3', 'QM-4'])
  expect(inJira(site)).toEqual(order())

  // A colleague puts one ticket at the top, and another into the running sprint.
  site.issues[3]!.rank = -9
  // QM-2 is done, but the sprint brings it into the order, while QM-1 leaves it by being done
  // outside of any sprint.
  site.issues[1]!.sprintIds = [1]
  site.issues[0]!.statusId = DONE
  await sync()
  expect(order()).toEqual(['QM-4', 'QM-5', 'QM-2', 'QM-3'])
  expect(inJira(site)).toEqual(order())
})

test('a ticket stays where it is put while Jira tells the order', async () => {
  const { site, sync, order, moveBefore } = await connectBacklog()
  const moveMeanwhile = async (_: AskedRequest, answer: () => Reply) => {
    // The answer is made before the move and handed over after it, so the sync receives an order
    // that is already outdated and must not save it.
    const told = answer()
    await moveBefore('QM-5', 'QM-1')
    return told
  }
  site.on(asksForOrder, moveMeanwhile, 1)
  await sync()
  expect(order()).toEqual(['QM-5', 'QM-1', 'QM-3', 'QM-4'])
})

test('a ticket that leaves the backlog, or joins its end, changes no other', async () => {
  const { site, connection, sync, order } = await connectBacklog()
  const fields = () =>
    new Map(listTicketsFromDb(connection.id).map(({ key, customFields }) => [key, customFields]))
  const before = fields()
  site.issues[0]!.statusId = DONE
  site.addIssue()
  await sync()
  expect(order()).toEqual(['QM-3', 'QM-4', 'QM-5', 'QM-6'])
  // Whole custom fields are compared, so a neighbour that was given a new rank would show even if
  // the order were the same.
  for (const key of ['QM-3', 'QM-4', 'QM-5']) expect(fields().get(key)).toEqual(before.get(key))
})

test('having no ranks is no failure, not getting them is', async () => {
  const { site, sync, order } = await connectBacklog()
  site.settings.jiraSoftware = false
  // The four ranks from the first sync have to survive a site that has none to tell.
  expect(await sync()).not.toHaveProperty('warnings')
  expect(order()).toHaveLength(4)
  site.settings.jiraSoftware = true
  site.on(asksForOrder, 404)
  expect((await sync()).warnings).toEqual(['QM: backlog order failed: Jira request failed with HTTP 404.'])
})

test('a large backlog is ranked to its end', async () => {
  const { site, sync, order } = await connectBacklog()
  // The new ranks run from 0 down to -119, so each added ticket goes to the front. The 124 tickets
  // in order are more than the 100 ranks that are saved in one step.
  for (let count = 0; count < 120; count += 1) site.addIssue().rank = -count
  await sync()
  expect(order()).toEqual(inJira(site))
})
