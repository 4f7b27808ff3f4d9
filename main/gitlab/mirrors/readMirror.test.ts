/*
 * Clones real mirrors from a test GitLab and reads them back as commits, line counts, files and
 * search results. Each test starts with a store of its own and builds its mirror with mirrorOf.
 * The hashes that the push returns tie what was written to what is read. Several inputs are chosen
 * to break the parsing of git's output: odd file names, control characters, very long files and
 * unusual git settings.
 */
import { execFileSync } from 'node:child_process'
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import type { NewCommit } from '../../../test/gitlab/writeCommits'
import { removeConnectionFromDb } from '../../store/connections/connections'
import { listCommitChangedPathsFromDb } from '../../store/gitlab/commitChangedPaths'
import { getGitCommitByShaFromDb } from '../../store/gitlab/commitQueries'
import { listCommitTicketLinksForCommit } from '../../store/gitlab/commitTicketLinks'
import { listGitLabUsersFromDb } from '../../store/gitlab/gitlabUsers'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { beginRun } from '../../sync/run'
import { createCancellation } from '../../sync/syncRegistry'
import { connectTestGitLab, storeTestProject } from '../testing'
import { cloneGitLabMirror, fetchGitLabMirror } from './cloneGitLabMirror'
import { ingestCommitsFromMirror } from './ingestCommitsFromMirror'
import { isHealthyMirror } from './mirrorFolder'
import { persistMirrorCommits } from './persistMirrorCommits'
import { listMirrorTree, logMirrorPath, readMirrorFile, searchMirrorCode } from './readMirror'
import { readMirrorLineStats } from './readMirrorLineStats'

beforeEach(() => void openTestStore())
afterEach(() => vi.unstubAllEnvs())

/**
 * The push has to come before the clone, which is the only step here that brings commits into the
 * mirror. Without commits nothing is pushed, and the mirror is that of an empty repository.
 */
async function mirrorOf(...commits: NewCommit[]) {
  const connected = await connectTestGitLab()
  const { site, connection, access } = connected
  const shas = commits.length ? await site.push(commits) : []
  const project = storeTestProject(connected)
  const mirrorPath = await cloneGitLabMirror({ connection, access }, project)
  const ingest = (options?: { since?: string; limit?: number }) =>
    ingestCommitsFromMirror(connection, project, mirrorPath, options)
  return { ...connected, shas, project, mirrorPath, ingest }
}

/**
 * The offset makes conversion to UTC visible: at(8) is 08:00+02:00 and must be read as 06:00Z.
 */
const at = (hour: number) => `2026-03-01T${String(hour).padStart(2, '0')}:00:00+02:00`

test('reads commits of all branches with their changed paths, whatever those are called', async () => {
  const { shas, ingest, project, connection, mirrorPath } = await mirrorOf(
    {
      message: 'Öffne\n\nFür \x1eQM-1\x1f\n',
      files: { 'docs/über "uns".md': 'eins\nzwei\n', 'logo.png': Buffer.from([0, 1]) },
      committedAt: at(8),
    },
    { message: 'Move', moved: { 'docs/über "uns".md': 'a\tb.md' }, branch: 'side', committedAt: at(9) },
    { message: 'Main', files: { 'logo.png': null }, committedAt: at(10) },
    { message: 'Merge', merges: 'side', moved: { 'docs/über "uns".md': 'a\tb.md' }, committedAt: at(11) },
    // GitLab keeps the earlier state of a merge request that was rebased since.
    { message: 'Before', branch: 'refs/merge-requests/1/head', files: { a: '' }, committedAt: at(12) },
  )
  const { commits, changedPathsByCommitId } = await ingest()
  // Hashes come in the order of the push and git lists the newest first, hence the reversal. The
  // fifth commit is left out because its ref is neither a branch nor a tag.
  expect(commits.map(({ sha }) => sha)).toEqual(shas.slice(0, 4).toReversed())
  const [first = '', moved, main, merge] = shas
  // The message keeps \x1e and \x1f, which would cut the record apart if they were the separators.
  // Only the line break at its end is trimmed.
  expect(commits.at(-1)).toEqual({
    id: `${connection.id}:git-commit:41:${first}`,
    projectId: project.id,
    sha: first,
    shortSha: first.slice(0, 8),
    title: 'Öffne',
    message: 'Öffne\n\nFür \x1eQM-1\x1f',
    authorName: 'Robin Ferrer',
    authorEmail: 'robin@example.com',
    committedAt: '2026-03-01T06:00:00.000Z',
    authoredAt: '2026-03-01T06:00:00.000Z',
    parentShas: [],
    webUrl: `${project.webUrl}/-/commit/${first}`,
  })
  expect(commits[0]!.parentShas).toEqual([main, moved])
  // Three lists for four commits: git log shows no changed files for the merge, and a commit
  // without paths gets no entry in the map.
  expect([...changedPathsByCommitId.values()]).toEqual([
    [{ path: 'logo.png', changeType: 'deleted' }],
    [{ path: 'a\tb.md', changeType: 'renamed' }],
    [
      { path: 'docs/über "uns".md', changeType: 'added' },
      { path: 'logo.png', changeType: 'added' },
    ],
  ])
  // 07:30Z is 09:30 in the commits' own offset, so those of 10 and 11 o'clock remain.
  expect((await ingest({ since: '2026-03-01T07:30:00.000Z' })).commits).toHaveLength(2)
  expect((await ingest({ limit: 1 })).commits).toHaveLength(1)

  // A well-formed hash that no commit has, and a word that git could take for an option, must
  // neither fail the call nor add entries. The merge request's commit is counted, as it is asked
  // for by its hash.
  const counts = await readMirrorLineStats(mirrorPath, [...shas, 'f'.repeat(40), '--all'])
  expect([...counts.keys()].toSorted()).toEqual(shas.toSorted())
  expect(counts.get(first)).toEqual({ linesAdded: 2, linesDeleted: 0, linesTotal: 2 })
  // Compared with main, the merge only brings a pure rename, which changes no lines.
  expect(counts.get(merge!)).toEqual({ linesAdded: 0, linesDeleted: 0, linesTotal: 0 })
})

test('stores commits with their files, their authors and the tickets that they mention', async () => {
  const { connection, access, project, mirrorPath, shas } = await mirrorOf({
    message: 'PAY-1 Pay',
    files: { a: '1' },
  })
  upsertTickets('jira', [sampleTicket(1)])
  const run = beginRun(connection, () => access, createCancellation(), {})
  const persist = () =>
    persistMirrorCommits(run, { project, mirrorPath, linking: { jiraConnectionId: 'jira' } })
  expect(await persist()).toBe(1)
  const commit = getGitCommitByShaFromDb(connection.id, project.id, shas[0]!)!
  expect(listCommitChangedPathsFromDb(commit.id)).toEqual([{ path: 'a', changeType: 'added' }])
  expect(listGitLabUsersFromDb(connection.id)).toMatchObject([
    { username: 'robin', email: 'robin@example.com' },
  ])
  expect(listCommitTicketLinksForCommit(commit.id)).toMatchObject([{ jiraKey: 'PAY-1' }])

  removeConnectionFromDb(connection.id)
  // The run still holds the removed connection. Storing must be refused, or a late sync would
  // bring back its users.
  await expect(persist()).rejects.toThrow('Sync cancelled.')
  expect(listGitLabUsersFromDb(connection.id)).toEqual([])
})

test('an empty repository has no commits, a damaged mirror inside another repository fails', async () => {
  const { ingest, mirrorPath } = await mirrorOf()
  expect((await ingest()).commits).toEqual([])
  // Git by itself looks for a repository in the parent folders, too. With one around the mirror, a
  // damaged mirror could pass for a healthy one.
  execFileSync('git', ['init', '-q', dataFolder()])
  expect(await isHealthyMirror(mirrorPath)).toBe(true)
  rmSync(join(mirrorPath, 'HEAD'))
  expect(await isHealthyMirror(mirrorPath)).toBe(false)
  await expect(ingest()).rejects.toThrow('not a git repository')
})

test('looks into the code without the network', async () => {
  // The file is so long that it comes in several pieces, with letters of two bytes on their borders.
  const long = `x${'ü'.repeat(200_000)}`
  const { mirrorPath, shas } = await mirrorOf(
    {
      message: 'One',
      files: {
        'src/a:b.ts': 'const a = 1\nlet b = a\n',
        'src/deep/c.ts': long,
        'z.txt': 'many words\n'.repeat(500_000),
        'top.md': 'a',
      },
      committedAt: at(8),
    },
    { message: 'Two', files: { 'top.md': 'A' }, committedAt: at(9) },
  )
  expect(await searchMirrorCode(mirrorPath, 'main', 'let')).toEqual([
    { path: 'src/a:b.ts', line: 2, snippet: 'let b = a' },
  ])
  expect(await searchMirrorCode(mirrorPath, 'main', 'nowhere')).toEqual([])
  // The file has 500,000 lines of 11 bytes, so the matches exceed the 4,000,000 bytes that are
  // read of an answer. The cut must not fail the search, which needs only the first 15.
  expect(await searchMirrorCode(mirrorPath, 'main', 'many')).toHaveLength(15)
  expect(await listMirrorTree(mirrorPath, 'main', 'src/')).toEqual([
    { name: 'a:b.ts', path: 'src/a:b.ts', type: 'blob' },
    { name: 'deep', path: 'src/deep', type: 'tree' },
  ])
  // The single "x" puts each "ü" at an odd offset, so a border at an even one, such as 65,536,
  // falls inside a letter. Decoding piece by piece would garble it.
  expect(await readMirrorFile(mirrorPath, 'main', 'src/deep/c.ts')).toBe(long)
  const history = await logMirrorPath(mirrorPath, 'main', 'top.md')
  expect(history.map(({ sha }) => sha)).toEqual(shas.toReversed())
  expect(history[0]).toMatchObject({ title: 'Two', committedAt: '2026-03-01T07:00:00.000Z' })

  // Git log would take this for the option that names an output file. checkRef refuses it for its
  // leading dash, before git is started.
  const ref = '--output=stolen'
  const reads = [
    searchMirrorCode(mirrorPath, ref, 'a'),
    listMirrorTree(mirrorPath, ref),
    readMirrorFile(mirrorPath, ref, 'a'),
    logMirrorPath(mirrorPath, ref, 'a'),
  ]
  for (const read of reads) await expect(read).rejects.toThrow(`"${ref}" is no branch, tag or commit.`)
})

/**
 * Each of these can change what the readers parse or rely on: the remote's name, colour codes, a
 * column number in matches, renames shown as deletion and addition, Latin-1 messages, or extra
 * text in the log.
 */
const HABITS = `
[clone]
  defaultRemoteName = upstream
[color]
  ui = always
  grep = always
[diff]
  renames = false
[grep]
  column = true
  patternType = extended
[i18n]
  logOutputEncoding = ISO-8859-1
[log]
  diffMerges = remerge
  showSignature = true
`

test('reads the same whatever people have told their own git', async () => {
  const settings = join(dataFolder(), 'gitconfig')
  writeFileSync(settings, HABITS)
  // Set before mirrorOf, so that the clone runs under these settings as well.
  vi.stubEnv('GIT_CONFIG_GLOBAL', settings)
  const { connection, access, project, mirrorPath, shas } = await mirrorOf(
    { message: 'Größe', files: { 'a.txt': 'f(x)\n' }, committedAt: at(8) },
    { message: 'Side', files: { 'b.txt': 'b\n' }, branch: 'side', committedAt: at(9) },
    { message: 'Merge', merges: 'side', files: { 'b.txt': 'b\n' }, committedAt: at(10) },
    { message: 'Move', moved: { 'a.txt': 'c.txt' }, committedAt: at(11) },
  )
  await fetchGitLabMirror({ connection, access }, project)
  // In a basic expression the parentheses stand for themselves. In an extended one they form a
  // group, and `f(x)` would look for "fx".
  expect(await searchMirrorCode(mirrorPath, 'main', 'f(x)')).toEqual([
    { path: 'c.txt', line: 1, snippet: 'f(x)' },
  ])
  const counts = await readMirrorLineStats(mirrorPath, shas)
  // The merge adds the one line of b.txt to main. The move counts 0 only if renames are detected;
  // otherwise c.txt would count as one added line.
  expect(shas.map(sha => counts.get(sha)!.linesAdded)).toEqual([1, 1, 1, 0])

  const git = (args: string[], input = '') =>
    execFileSync('git', ['-C', mirrorPath, ...args], { input }).toString()
  // The first blank line of a commit object ends its headers, so the made-up signature becomes the
  // last header.
  const signed = git(['cat-file', 'commit', shas[0]!]).replace('\n\n', '\ngpgsig signature\n\n')
  const sha = git(['hash-object', '-t', 'commit', '-w', '--stdin'], signed).trim()
  // No branch leads to this commit, so it is asked for by hash. Exactly one entry is expected:
  // linesOf makes an entry of every line, including any that git printed about the signature.
  expect(await logMirrorPath(mirrorPath, sha, 'a.txt')).toMatchObject([{ sha, title: 'Größe' }])
})
