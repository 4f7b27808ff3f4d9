/*
 * Checks git commits from their writing to their reading: what a second write may change, how
 * lists and searches find a commit, how changed files are counted, and what goes with a deleted
 * commit. The tests write samples under the connection "g" and read them back with the query
 * functions, so the clean-up of texts, the full-text index and the SQL conditions are tested
 * together. `whole` serves the tests of repeated writes, the four `commits` those of lists,
 * searches and churn. The store is opened again before each test, so the tests can reuse the same
 * ids.
 */
import { beforeEach, expect, test } from 'vitest'
import { getDb } from '../database'
import { writeEarliestFile } from '../testing/earlierFiles'
import { checkTestStore, openTestStore } from '../testing/openTestStore'
import { sampleCommit } from '../testing/sampleCommit'
import { sampleGitLabProject } from '../testing/sampleGitLabProject'
import {
  listCommitChangedPathsFromDb,
  queryFileChurnFromDb,
  upsertCommitChangedPaths,
} from './commitChangedPaths'
import {
  findGitCommitByShaAcrossProjects,
  getGitCommitByShaFromDb,
  listDistinctGitCommitAuthorIdentitiesFromDb,
  listGitCommitAuthorsFromDb,
  listGitCommitsFromDb,
  searchGitCommitsFromDb,
} from './commitQueries'
import { type GitCommitRecord, isIncompleteGitCommit } from './commitRecords'
import { listCommitsForTicketFromDb, upsertCommitTicketLinks } from './commitTicketLinks'
import { deleteGitCommitsByIds, updateGitCommitLineStats, upsertGitCommits } from './gitCommits'
import { upsertGitLabProjects } from './gitlabProjects'
import { countIncompleteGitCommitsFromDb, listIncompleteGitCommitsFromDb } from './incompleteCommits'

// Vitest takes a function that `beforeEach` returns for a clean-up and calls it later. With
// `void`, nothing is returned.
beforeEach(() => void openTestStore())

const titles = (commits: readonly GitCommitRecord[]) => commits.map(({ title }) => title)
/**
 * Parents and counts are filled in, so that a second write which loses them shows. The 0 has to
 * come back as 0, not as an absent count.
 */
const whole = sampleCommit(1, { parentShas: ['f'.repeat(40)], linesAdded: 3, linesDeleted: 0, linesTotal: 3 })
const sha = whole.shortSha

// The second column is laid over `whole` for the second write, the third over what is expected, so
// `{}` means that nothing stored has changed. An undefined count leaves the stored 3 alone, while
// a count of 0 is known and replaces it.
test.each<[what: string, again: Partial<GitCommitRecord>, stored: Partial<GitCommitRecord>]>([
  ['what a reply lacks', { parentShas: undefined, linesAdded: undefined, linesTotal: undefined }, {}],
  ['a longer message', { message: 'Commit 1' }, {}],
  ['no shorter one', { message: `${whole.message} And more.` }, { message: `${whole.message} And more.` }],
  ['no earlier title', { title: 'Now' }, { title: 'Now' }],
  [
    'no earlier parents and counts',
    { parentShas: ['e'], linesAdded: 0 },
    { parentShas: ['e'], linesAdded: 0 },
  ],
])('a commit that is read again keeps %s', (_, again, stored) => {
  upsertGitCommits('g', [whole])
  upsertGitCommits('g', [{ ...whole, ...again }])
  expect(listGitCommitsFromDb({ connectionId: 'g' })).toEqual([{ ...whole, ...stored }])
})

test('a commit known by its sha alone takes any real message, and is incomplete until then', () => {
  // Blank texts count as absent: the title falls back to the short sha, the message to that title,
  // and the author to "Unknown".
  const bare = { ...whole, title: ' ', message: '', authorName: '' }
  upsertGitCommits('g', [bare])
  const [stored] = listIncompleteGitCommitsFromDb('g')
  expect(stored).toMatchObject({ title: sha, message: sha, authorName: 'Unknown' })
  upsertGitCommits('g', [{ ...bare, message: 'Fix\n\n' }])
  // Still incomplete: the author is unknown, and title and message are both "Fix", whose 3
  // characters are within the 12 allowed for a placeholder.
  expect(countIncompleteGitCommitsFromDb('g')).toBe(1)
  upsertGitCommits('g', [{ ...bare, message: 'Fix', authorName: 'Bo' }])
  expect(listGitCommitsFromDb({ connectionId: 'g' })).toMatchObject([{ title: 'Fix', message: 'Fix' }])
  expect(countIncompleteGitCommitsFromDb('g')).toBe(0)

  // With an unknown author, equal title and message count as a placeholder up to 12 characters, so
  // 12 and 13 are the two sides of the limit. A missing sha decides before the author is looked
  // at.
  const short = { ...whole, title: 'x'.repeat(12), message: 'x'.repeat(12), authorName: 'Unknown' }
  expect(isIncompleteGitCommit(short)).toBe(true)
  expect(isIncompleteGitCommit({ ...short, title: 'x'.repeat(13), message: 'x'.repeat(13) })).toBe(false)
  expect(isIncompleteGitCommit({ ...whole, sha: '' })).toBe(true)
})

test('syncing twice writes nothing the second time', () => {
  const syncedAt = getDb().prepare('SELECT synced_at FROM git_commits').pluck()
  upsertGitCommits('g', [whole])
  // A mark that no sync would write: it survives only if the next upsert leaves the row alone.
  getDb().exec(`UPDATE git_commits SET synced_at = 'then'`)
  upsertGitCommits('g', [whole, { ...whole, message: 'Commit 1', authorEmail: whole.authorEmail }])
  expect(syncedAt.get()).toBe('then')
  const counts = { linesAdded: 9, linesDeleted: 1, linesTotal: 10 }
  expect(updateGitCommitLineStats('g', whole.projectId, whole.sha, counts)).toBe(true)
  expect(updateGitCommitLineStats('g', whole.projectId, 'none', counts)).toBe(false)
  expect(listGitCommitsFromDb({ connectionId: 'g' })).toEqual([{ ...whole, ...counts }])
})

const other = { projectId: 'g:gitlab-project:2', authorName: 'bo', authorEmail: undefined }
/**
 * Sample n stands at index n - 1, and a higher number means a later commit.
 */
const commits = [
  sampleCommit(1),
  sampleCommit(2, {
    authorUserId: 'u',
    message: 'Refunds that we pay twice',
    authorEmail: 'ada@home.example',
  }),
  sampleCommit(3, { ...other, title: 'Pay refunds once' }),
  sampleCommit(4, { ...other, authorName: 'Unknown', message: 'Discount of 50%_off' }),
]

// The numbers are those of the samples, newest first. Empty lists don't restrict anything. Both
// time limits include the commit made at that very time, here the second. An author without an
// address matches only commits without one, and "Ada" with her home address leaves out the first
// commit.
test.each<[filter: Partial<Parameters<typeof listGitCommitsFromDb>[0]>, found: number[]]>([
  [{}, [4, 3, 2, 1]],
  [{ projectIds: [], authors: [], limit: 2 }, [4, 3]],
  [{ projectId: other.projectId, authorName: 'bo' }, [3]],
  [{ projectIds: ['none', 'g:gitlab-project:1'], since: commits[1]!.committedAt }, [2]],
  [{ authors: [{ authorName: 'bo' }, { authorName: 'Ada', authorEmail: 'ada@home.example' }] }, [3, 2]],
  [{ until: commits[1]!.committedAt }, [2, 1]],
])('lists the newest commits by %o', (filter, found) => {
  upsertGitCommits('g', commits)
  upsertGitCommits('other', [sampleCommit(9, { projectId: 'o' })])
  const listed = listGitCommitsFromDb({ connectionId: 'g', ...filter })
  expect(listed.map(({ id }) => id)).toEqual(found.map(number => commits[number - 1]!.id))
})

test('finds commits by their words, a part of their text, their sha, and people by their names', () => {
  // The search across projects accepts only commits whose project is stored, so the projects are
  // needed here.
  upsertGitLabProjects('g', [sampleGitLabProject(1), sampleGitLabProject(2)])
  upsertGitCommits('g', commits)
  // The index reduces words to their stems, so "paying" finds "pay". "efunds onc" below is part of
  // a text but holds no whole word "efunds", so it is found by pattern.
  expect(titles(searchGitCommitsFromDb('g', ' paying refund '))).toEqual(['Commit 2', 'Pay refunds once'])
  expect(titles(searchGitCommitsFromDb('g', 'efunds onc'))).toEqual(['Pay refunds once'])
  expect(titles(searchGitCommitsFromDb('g', commits[0]!.sha.slice(3)))).toEqual(['Commit 1'])
  expect(titles(searchGitCommitsFromDb('g', '"'))).toEqual([])
  expect(titles(searchGitCommitsFromDb('g', ' ', 1))).toEqual(['Commit 4'])
  // With a limit of 1, each project still finds its own commit, which holds only if the project is
  // filtered before the limit applies.
  const within = (projectId: string) => searchGitCommitsFromDb('g', 'refund', 1, { projectIds: [projectId] })
  expect([commits[0]!, other].flatMap(({ projectId }) => titles(within(projectId)))).toEqual([
    'Commit 2',
    'Pay refunds once',
  ])

  const { projectId, shortSha } = commits[2]!
  expect(getGitCommitByShaFromDb('g', projectId, shortSha.toUpperCase())).toEqual(commits[2])
  expect(getGitCommitByShaFromDb('g', 'g:gitlab-project:1', shortSha)).toBeUndefined()
  expect(findGitCommitByShaAcrossProjects('g', ` ${commits[2]!.sha.toUpperCase()} `)).toEqual(commits[2])
  // Without its "%", this has 6 characters, one fewer than a sha needs here.
  expect(findGitCommitByShaAcrossProjects('g', 'aaaaaa%')).toBeUndefined()

  expect(listGitCommitAuthorsFromDb('g')).toEqual(['Ada', 'bo'])
  expect(listGitCommitAuthorsFromDb('g', [other.projectId])).toEqual(['bo'])
  expect(listDistinctGitCommitAuthorIdentitiesFromDb('g')).toEqual([
    { authorName: 'Ada', authorEmail: 'ada@home.example' },
    { authorName: 'Ada', authorEmail: 'ada@team.example' },
    { authorName: 'bo' },
  ])
  // The index doesn't hold a commit's own sha, so a search by words would find only the revert
  // that mentions it. The pattern search finds both, the newer revert first.
  const long = sampleCommit(5, { sha: '5'.repeat(64) })
  for (const [index, { sha, title }] of [commits[0]!, long].entries()) {
    const revert = sampleCommit(6 + index, { message: `This reverts commit ${sha}.` })
    upsertGitCommits('g', [long, revert])
    expect(titles(searchGitCommitsFromDb('g', sha))).toEqual([revert.title, title])
  }
})

test('tells which files change most, and takes a prefix as it stands', async () => {
  upsertGitCommits('g', commits)
  const change = (number: number, ...paths: string[]) =>
    upsertCommitChangedPaths(
      commits[number - 1]!.id,
      paths.map(path => ({ path, changeType: 'modified' })),
    )
  change(1, 'gone')
  // Replaces "gone" from the call before. The path given twice is stored once, hence the 2 rows
  // expected below.
  change(1, 'src/a_b.ts', 'src/a_b.ts', 'src/axb.ts')
  change(2, 'src/axb.ts')
  change(4, 'README.md')
  expect(listCommitChangedPathsFromDb(commits[0]!.id)).toHaveLength(2)
  const paths = async (options?: object) => (await queryFileChurnFromDb('g', options)).map(({ path }) => path)
  expect(await queryFileChurnFromDb('g', { limit: 1 })).toEqual([
    { path: 'src/axb.ts', commitCount: 2, lastTouchedAt: commits[1]!.committedAt },
  ])
  // In a LIKE pattern, "_" would match "src/axb.ts" too, and the "%" below would match every path.
  expect(await paths({ pathPrefix: 'SRC/a_' })).toEqual(['src/a_b.ts'])
  expect(await paths({ pathPrefix: '%' })).toEqual([])
  expect(await paths({ since: commits[2]!.committedAt })).toEqual(['README.md'])
  expect(await paths({ until: commits[0]!.committedAt })).toEqual(['src/a_b.ts', 'src/axb.ts'])
})

test('a deleted commit leaves nothing behind', async () => {
  upsertGitCommits('g', commits)
  const { id: commitId } = commits[2]!
  upsertCommitChangedPaths(commitId, [{ path: 'a', changeType: 'added' }])
  upsertCommitTicketLinks([{ id: 'l', commitId, ticketId: 't', jiraKey: 'PAY-1', linkSource: 'manual' }])
  expect(listCommitsForTicketFromDb('t')).toEqual([commits[2]])
  // The result is 2 though only one of these ids is stored, so it isn't the number of commits
  // removed.
  expect([deleteGitCommitsByIds([]), deleteGitCommitsByIds([commitId, 'gone'])]).toEqual([0, 2])
  expect([searchGitCommitsFromDb('g', 'once'), await queryFileChurnFromDb('g')]).toEqual([[], []])
  // Counted in the table itself, since the list for a ticket starts from the commits and wouldn't
  // show a link left without one.
  expect(getDb().prepare('SELECT count(*) FROM commit_ticket_links').pluck().get()).toBe(0)
  checkTestStore()
})

test('commits of an earlier version take their place among the others by the time they were made', () => {
  openTestStore(database => {
    writeEarliestFile(database)
    database.exec(`UPDATE git_commits SET committed_at = '2025-03-01T10:30:00.000+02:00'`)
  })
  upsertGitCommits('g', [sampleCommit(1)])
  expect(titles(listGitCommitsFromDb({ connectionId: 'g' }))).toEqual(['Commit 1', 'Pay refunds once'])
  // 10:30 at +02:00 is 08:30 in UTC. Times are compared as text, which gives their true order only
  // when all are written in the same zone and form.
  expect(listGitCommitsFromDb({ connectionId: 'g' })[1]?.committedAt).toBe('2025-03-01T08:30:00.000Z')
})
