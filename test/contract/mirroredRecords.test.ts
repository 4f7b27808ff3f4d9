/*
 * Mirrors a made-up site into the local store, then reads each kind of record twice, through the
 * bridge and straight from the store, and compares the two. The sync has to come first, as both
 * ways read what it stored.
 */
import { expect, test } from 'vitest'
import {
  getCachedConfluenceDocument,
  listCachedConfluenceDocs,
} from '../../main/atlassian/confluence/cachedDocs'
import { connectMirror } from '../../main/atlassian/sync/testing'
import * as cached from '../../main/atlassian/tickets/cachedLists'
import { listCommentsFromDb } from '../../main/store/jira/comments'
import { bigSite } from '../atlassian/bigSite'
import { openBridge } from './openBridge'

test('what is mirrored reaches the page with all its fields', async () => {
  const { sync } = await connectMirror(bigSite({ tickets: 60, projects: 1, pages: 3 }))
  await sync({ includeComments: true, includeConfluence: true })
  const bridge = await openBridge()
  const tickets = await cached.listCachedJiraTickets()
  // The comparison needs a ticket that has comments; the sync above fetched them because it was
  // asked to.
  const commented = tickets.find(({ id }) => listCommentsFromDb(id).length)!.id
  const docId = listCachedConfluenceDocs()[0]!.id
  const pairs = {
    tickets: [await bridge.listJiraTickets(), tickets],
    projects: [await bridge.listJiraProjects(), cached.listCachedJiraProjects()],
    sprints: [await bridge.listJiraSprints(), cached.listCachedJiraSprints()],
    boards: [await bridge.listJiraBoards(), cached.listCachedJiraBoards()],
    comments: [await bridge.listJiraComments(commented), listCommentsFromDb(commented)],
    docs: [await bridge.listConfluenceDocs(), listCachedConfluenceDocs()],
    document: [await bridge.getConfluenceDocument(docId), await getCachedConfluenceDocument(docId)],
  }
  for (const [what, [received, stored]] of Object.entries(pairs)) {
    // Two empty lists would be equal and prove nothing.
    expect(stored, what).not.toEqual([])
    // toEqual passes over fields that are undefined, which is needed here because JSON drops them
    // on the way through the bridge.
    expect(received, what).toEqual(stored)
  }
})
