/*
 * Runs whole syncs against a test site to check which tickets have their comments read and what
 * the store holds afterwards. The first test follows the requests for comments over three runs,
 * the second takes one ticket through a late comment, a deletion and a failed request. Each sync
 * builds on what the ones before it stored, so their order matters.
 */
import { expect, test } from 'vitest'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { listCommentsFromDb } from '../../store/jira/comments'
import { saveSyncMetadata } from '../../store/sync/syncMetadata'
import { connectMirror } from './testing'
import { getTicketCommentsSyncedAt, ticketCommentSyncScope } from './ticketComments'

const HOUR = 3_600_000
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString()

/**
 * The key is the last segment of the path but one: `/rest/api/3/issue/QM-1/comment` gives `QM-1`.
 */
const commentsAsked = (site: AtlassianSite) => site.asked(/comment/).map(({ path }) => path.split('/').at(-2))

test('reads what changed within the window, then some of what was never read', async () => {
  const { site, sync } = await connectMirror()
  for (let index = 0; index < 120; index += 1) site.addIssue({ updated: ago(100 + index), created: ago(900) })
  site.addIssue({ updated: ago(1), created: ago(48) })
  await sync({ includeComments: true })
  const first = commentsAsked(site)
  // QM-121 changed an hour ago, within the default window of 24, and comes first. The backfill
  // then takes 100 of the other 120, newest first, so it ends at QM-100.
  expect([first.length, first[0]]).toEqual([101, 'QM-121'])
  expect(first).not.toContain('QM-101')
  await sync({ includeComments: true })
  // The backfill goes on with the 20 that were left, QM-101 to QM-120.
  expect(commentsAsked(site)).toHaveLength(20)
  site.issues[0]!.updated = ago(0)
  await sync({ includeComments: true, commentWindowHours: 1 })
  expect(commentsAsked(site)).toEqual(['QM-1'])
})

test('misses no comment that is written while others are read, and drops a deleted one', async () => {
  const { site, connection, sync } = await connectMirror()
  const issue = site.addIssue()
  const ticketId = `${connection.id}:ticket:${issue.id}`
  site.on(
    'GET /rest/api/3/issue/QM-1/comment',
    (_, answer) => {
      // The reply is made before the comment is added, so this reading misses a comment that is
      // newer than its own start.
      const reply = answer()
      const created = ago(0)
      const body = { type: 'doc', version: 1, content: [] }
      issue.comments.push({ id: '1', authorId: site.account.accountId, body, created, updated: created })
      issue.updated = created
      return reply
    },
    1,
  )
  await sync({ includeComments: true })
  expect(listCommentsFromDb(ticketId)).toEqual([])
  await sync({ includeComments: true })
  expect(listCommentsFromDb(ticketId)).toHaveLength(1)
  issue.comments = []
  issue.updated = ago(0)
  await sync({ includeComments: true })
  expect(listCommentsFromDb(ticketId)).toEqual([])

  // This record has no `syncedAt`, and the failed reading below must not give it one.
  saveSyncMetadata(connection.id, 'jira', ticketCommentSyncScope(ticketId), { ticketId })
  site.on('GET /rest/api/3/issue/QM-1/comment', 400)
  const failed = await sync({ includeComments: true })
  expect(failed.warnings).toEqual(['QM-1: comment sync failed: Jira request failed with HTTP 400.'])
  expect(getTicketCommentsSyncedAt(connection.id, ticketId)).toBeUndefined()
})
