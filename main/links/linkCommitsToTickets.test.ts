/*
 * Follows a key from a commit's or a merge request's text to the stored link. The parsers are
 * tested on plain strings; linking, and the listing of commits without a link, run against a test
 * store. There the sample tickets 1 and 2 of connection "c" have the keys PAY-1 and PAY-2, which
 * the titles of the shared `commits` mention.
 */
import { beforeEach, expect, test } from 'vitest'
import { getDb } from '../store/database'
import { readUnlinkedGitCommits, upsertCommitTicketLinks } from '../store/gitlab/commitTicketLinks'
import { softDeleteMissingTicketsForProject, upsertTickets } from '../store/jira/tickets'
import { openTestStore } from '../store/testing/openTestStore'
import { sampleTicket } from '../store/testing/sampleTickets'
import {
  filterParsedKeysToKnown,
  parseJiraKeysFromCommitMessage,
  parseJiraKeysFromMergeRequest,
} from './jiraKeys'
import { linkCommitsToTickets } from './linkCommitsToTickets'

// `void` keeps the hook from returning anything, since Vitest runs a function returned from
// `beforeEach` as clean-up.
beforeEach(() => void openTestStore())

// In the first row QM-12 stands in both texts and keeps the title's 0.9. The last row holds what
// is no key: small letters, a single letter before the dash, a letter or "_" right behind the
// number, and "_" right before the letters.
test.each([
  ['QM-12 Fix login', 'QM-12 Fix login\n\nAlso QM-7', { 'QM-12': 0.9, 'QM-7': 0.65 }],
  ['QM-12, QM-12 and (A1-5).', '', { 'QM-12': 0.9, 'A1-5': 0.9 }],
  ['qm-12 A-1 QM-12abc QM-12_x MY_APP-3', '', {}],
])('finds the keys in %o and %o', (title, message, expected) => {
  const found = parseJiraKeysFromCommitMessage(title, message)
  expect(Object.fromEntries(found.map(({ key, confidence }) => [key, confidence]))).toEqual(expected)
  // With strict keys and no known ones, nothing is left.
  expect(filterParsedKeysToKnown(found, new Set(), true)).toEqual([])
})

// The first branch needs the change to capitals. The second needs its "_" turned into a space,
// because "_" counts as part of a word and the key would have no end.
test.each(['feature/qm-12-login', 'QM-12_login'])(
  'takes a key from the branch %s, and each key once',
  branch => {
    const found = parseJiraKeysFromMergeRequest(branch, 'QM-12 and qm-3', 'See QM-7, QM-12')
    // `qm-3` is missing because only the branch is put into capitals. QM-12 stands in all three
    // texts and keeps the 0.95 of the branch, which is read first.
    expect(found).toEqual([
      { key: 'QM-12', confidence: 0.95 },
      { key: 'QM-7', confidence: 0.65 },
    ])
  },
)

/**
 * NO-1 looks like a key but has no ticket, and the third commit has no key at all.
 */
const commits = ['PAY-1 one', 'PAY-2 and NO-1', 'none'].map((title, index) => {
  return { id: String(index), title, message: title }
})

/**
 * `raw()` gives rows as arrays, and the order by commit and key makes them comparable as a list.
 * The confidence is expected as text.
 */
const links = () =>
  getDb()
    .prepare(
      'SELECT commit_id, jira_key, link_source, confidence, suppressed FROM commit_ticket_links ORDER BY 1, 2',
    )
    .raw()
    .all()

test('links to deleted tickets too, and leaves to people what they decided', () => {
  upsertTickets('c', [sampleTicket(1), sampleTicket(2)])
  // Ticket 2 is not in the set and so is marked as deleted, yet PAY-2 has to get its link.
  softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['1']))
  // Keys are not strict here, so NO-1 passes the filter, but it leads to no ticket and the count
  // stays at 2.
  expect(linkCommitsToTickets('c', commits, false)).toBe(2)
  expect(linkCommitsToTickets(undefined, commits, true)).toBe(0)
  expect(links()).toEqual([
    ['0', 'PAY-1', 'message_parse', '0.9', 0],
    ['1', 'PAY-2', 'message_parse', '0.9', 0],
  ])

  // A person links the same commit and ticket under another id. This has to take the place of the
  // parsed link, not add a third row.
  const link = { id: 'm', commitId: '0', ticketId: 'c:ticket:1', jiraKey: 'PAY-1' }
  upsertCommitTicketLinks([{ ...link, linkSource: 'manual', confidence: 1 }])
  // Stands for a person's rejection of the other link. The next run over the same commits may
  // neither lift that nor turn the manual link back into a parsed one.
  getDb().exec(`UPDATE commit_ticket_links SET suppressed = 1 WHERE commit_id = '1'`)
  linkCommitsToTickets('c', commits, true)
  expect(links()).toEqual([
    ['0', 'PAY-1', 'manual', '1', 0],
    ['1', 'PAY-2', 'message_parse', '0.9', 1],
  ])
  // A manual link does lift the suppression, and without a confidence of its own it leaves none
  // behind.
  upsertCommitTicketLinks([
    { id: 'n', commitId: '1', ticketId: 'c:ticket:2', jiraKey: 'PAY-2', linkSource: 'manual' },
  ])
  expect(links()[1]).toEqual(['1', 'PAY-2', 'manual', null, 0])
})

test('offers the commits without a link to a ticket that is there', async () => {
  upsertTickets('c', [sampleTicket(2)])
  const insert = getDb().prepare(`
    INSERT INTO git_commits (id, connection_id, project_id, sha, short_sha, title, message, author_name,
                             committed_at, parent_shas_json, web_url, synced_at)
    VALUES (@id, 'g', 'p', @id, '', @title, @message, '', @id, '[]', '', '')`)
  for (const commit of commits) insert.run(commit)
  const link = { jiraKey: 'PAY-2', linkSource: 'manual' } as const
  // Commit 2 is linked to a ticket that isn't in the store, so it has to be offered like commit 0,
  // which has no link at all.
  upsertCommitTicketLinks([
    { ...link, id: 'l', commitId: '1', ticketId: 'c:ticket:2' },
    { ...link, id: 'm', commitId: '2', ticketId: 'disconnected:ticket:2' },
  ])
  const unlinked: object[] = []
  await readUnlinkedGitCommits('g', '9999', commit => unlinked.push(commit))
  expect(unlinked).toEqual([commits[0], commits[2]])
})
