/*
 * Checks the mapping of issues, comments and sprints on plain objects, without a site to ask.
 * Complete and nearly empty records go through the mappers and then through the shared schemas,
 * which shows that the fallbacks still make valid records. A table of cases covers how an issue's
 * current sprint is told from its former ones.
 */
import { expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { commentSchema, ticketSchema } from '../../../shared/jira/jiraTickets'
import { mapComment } from './mapComment'
import { mapIssue, mapIssueSprints } from './mapIssue'

const connection = { id: 'c', baseUrl: 'https://quartz.atlassian.net' } as ConnectionSummary

test('makes a ticket of all that an issue says', () => {
  const robin = { accountId: 'r', displayName: 'Robin', emailAddress: '', avatarUrls: { '32x32': 'r.png' } }
  const fields = {
    summary: 'Ship it',
    description: {
      type: 'doc',
      content: [{ type: 'paragraph', content: [{ type: 'text', text: 'To production' }] }],
    },
    status: { id: '3', name: 'Doing', statusCategory: { key: 'indeterminate' } },
    assignee: null,
    reporter: robin,
    priority: { name: 'High' },
    labels: ['release'],
    project: { id: '10', key: 'QM' },
    created: '2026-03-01T22:30:00.000-0500',
    updated: '2026-03-01T23:00:00.000-0500',
  }
  // The creation time of 22:30 at five hours behind UTC falls on the next day, 03:30. `toEqual`
  // ignores keys that are undefined, so the missing assignee, sprint and story points needn't be
  // listed.
  const ticket = mapIssue(connection, { id: '1', key: 'QM-1', fields })
  expect(ticketSchema.parse(ticket)).toEqual({
    id: 'c:ticket:1',
    projectId: 'c:project:10',
    source: { providerId: 'jira', externalId: '1', url: 'https://quartz.atlassian.net/browse/QM-1' },
    key: 'QM-1',
    title: 'Ship it',
    description: { format: 'markdown', body: 'To production' },
    status: { id: 'c:status:c:project:10:3', name: 'Doing', category: 'in_progress' },
    reporter: { id: 'c:user:r', displayName: 'Robin', avatarUrl: 'r.png' },
    priority: 'high',
    labels: ['release'],
    children: [],
    customFields: { jiraProjectKey: 'QM' },
    createdAt: '2026-03-02T03:30:00.000Z',
    updatedAt: '2026-03-02T04:00:00.000Z',
  })
})

test('fills in for what Jira leaves out', () => {
  const ticket = mapIssue(connection, {
    id: '1',
    key: 'QM-1',
    fields: { priority: { id: '1', name: 'Critical' } },
  })
  expect(ticketSchema.parse(ticket)).toMatchObject({
    projectId: 'c:project:unknown',
    title: 'QM-1',
    status: { id: 'c:status:c:project:unknown:unknown', name: 'Unknown', category: 'other' },
    labels: [],
  })
  // "Critical" is none of the five known names, and the id `1` counts only when `isTranslated` is
  // set.
  expect(ticket.priority).toBeUndefined()
  // Both times fall back to the same `now`, which `mapIssue` takes once.
  expect(ticket.updatedAt).toBe(ticket.createdAt)
  expect(commentSchema.parse(mapComment('c', { id: '7' }))).toMatchObject({
    id: 'c:comment:7',
    author: { id: 'c:user:unknown', displayName: 'Unknown' },
    body: { body: '' },
  })
})

/**
 * `closed` has no completion date, so it sorts before `later`, wherever the two stand in the list.
 */
const [closed, later, active, future] = [
  { id: 1, name: 'One', state: 'closed' },
  { id: 2, name: 'Two', state: 'closed', completeDate: '2026-03-02T09:00:00.000Z' },
  { id: 3, name: 'Three', state: 'active' },
  { id: 4, name: 'Four', state: 'future' },
]

// `later` ended at 09:00. An issue done at 08:00 was finished in it and stays there; one done at
// 10:00 had moved on, so both closed sprints are former ones. Without `doneSince` the issue is
// open and can't remain in a closed sprint.
test.each([
  { name: 'the active one', value: [closed, active, future], sprint: 3, former: [1] },
  { name: 'else a future one', value: [closed, future, later], sprint: 4, former: [1, 2] },
  {
    name: 'else the last, if it was finished there',
    value: [closed, later],
    doneSince: '2026-03-02T08:00:00.000Z',
    sprint: 2,
    former: [1],
  },
  {
    name: 'the backlog, if it was finished later',
    value: [closed, later],
    doneSince: '2026-03-02T10:00:00.000Z',
    former: [1, 2],
  },
  { name: 'else the backlog', value: [closed, later], former: [1, 2] },
  {
    name: 'the one that was completed last, wherever it stands',
    value: [later, closed],
    doneSince: '2026-03-02T08:00:00.000Z',
    sprint: 2,
    former: [1],
  },
  { name: 'one that stands alone', value: { id: 9 }, sprint: 9 },
  { name: 'none without an id', value: [{}] },
  { name: 'none with an empty field', value: null },
])('of all sprints that it was in, a ticket is in $name', ({ value, doneSince, sprint, former }) => {
  const found = mapIssueSprints('c', value, doneSince)
  // `sprint &&` lets undefined through for the cases that expect no sprint.
  expect(found.sprint?.id).toBe(sprint && `c:sprint:${sprint}`)
  expect(found.formerSprintIds).toEqual(former?.map(id => `c:sprint:${id}`))
})
