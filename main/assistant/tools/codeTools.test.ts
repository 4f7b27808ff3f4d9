/*
 * Calls the assistant's code tools by name through callTool and compares what a model would get,
 * including the error objects that failed calls turn into. Each test first seeds connections,
 * people, commits or sprints in a store, then asks, and often changes the store and asks again to
 * show what the change does. The last test also pushes files to a test GitLab and clones them, so
 * that the same questions are answered first by the API and then by the local mirror.
 */
import { beforeEach, expect, test } from 'vitest'
import type { BrainstormResource } from '../../../shared/assistant/brainstorm'
import { cloneGitLabMirror } from '../../gitlab/mirrors/cloneGitLabMirror'
import { connectTestGitLab, storeTestProject } from '../../gitlab/testing'
import { upsertCommitChangedPaths } from '../../store/gitlab/commitChangedPaths'
import { upsertGitCommits } from '../../store/gitlab/gitCommits'
import { updateGitLabProjectMirror, upsertGitLabProjects } from '../../store/gitlab/gitlabProjects'
import { upsertGitLabUsers } from '../../store/gitlab/gitlabUsers'
import { upsertIdentityLink } from '../../store/gitlab/identityLinks'
import { gitCommitId, gitlabUserId } from '../../store/gitlab/recordIds'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { upsertSprints } from '../../store/jira/sprints'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleCommit } from '../../store/testing/sampleCommit'
import { sampleGitLabProject } from '../../store/testing/sampleGitLabProject'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { connect } from '../semantic/testing'
import { callTool } from './testing'

// Tests reuse ids such as c and g, so each opens a store of its own. The void drops the result,
// because Vitest would run a function returned from this hook as a cleanup.
beforeEach(() => void openTestStore())

// Éva has a GitLab namesake and also works as Night Owl. Until an identity link exists her name
// decides which commits are hers; afterwards only the linked user does.
test('a person has what they did under every name, and nothing of their namesakes', async () => {
  connect('jira', 'c')
  connect('gitlab', 'g')
  const eva = { id: 'c:user:eva', displayName: 'Éva Berg', email: 'eva@team.example' }
  upsertUsers('c', [eva])
  const user = (number: string, displayName: string, email?: string) =>
    ({
      id: gitlabUserId('g', number),
      displayName,
      email,
      username: `user${number}`,
      providerId: 'gitlab',
    }) as const
  upsertGitLabUsers('g', [user('1', 'Night Owl', 'owl@home.example'), user('2', 'Éva Berg')])
  // A function, because the link must not exist until the first answer has been checked.
  const link = () =>
    upsertIdentityLink({
      jiraConnectionId: 'c',
      jiraUserId: eva.id,
      gitlabConnectionId: 'g',
      linkSource: 'manual',
      gitlabUserId: gitlabUserId('g', '1'),
    })
  // Commit 1 matches Night Owl by email despite the capitals, and commit 2 by name, as it has no
  // email. Commit 2 has two parents, so it is a merge: it counts as a commit, but its 90 lines
  // don't. Commit 3 belongs to the namesake.
  upsertGitCommits('g', [
    sampleCommit(1, { authorName: 'x', authorEmail: 'OWL@home.example', linesAdded: 3 }),
    sampleCommit(2, { authorName: 'night owl', authorEmail: '', linesAdded: 90, parentShas: ['a', 'b'] }),
    sampleCommit(3, { authorName: 'Éva Berg', authorEmail: '' }),
    sampleCommit(20, { authorName: 'Night Owl' }),
  ])
  const source = { providerId: 'jira', externalId: '1', url: '' }
  const dates = { startsAt: '2025-03-01T00:00:00.000Z', endsAt: '2025-03-14T00:00:00.000Z' }
  const sprint = { id: 'c:sprint:1', projectId: 'c:project:1', name: 'One', state: 'active', source } as const
  upsertSprints('c', [{ ...sprint, ...dates }])
  upsertTickets('c', [sampleTicket(1, { assignee: eva, sprint: { id: sprint.id, name: 'One' } })])

  const window = { since: '2025-03-01', until: '2025-03-14' }
  // The name is given in part and in lower case, so the accented capital has to be matched too.
  const activity = () => callTool('get_person_activity', { nameOrEmail: 'éva', ...window })
  expect(await activity()).toMatchObject({ identityLinked: false, commitCount: 1, ticketsAssigned: 1 })
  // From here on commits 1 and 2 count and commit 3 no longer does, so the count goes from 1 to 2,
  // with 3 added lines instead of 93.
  link()
  expect(await activity()).toMatchObject({
    identityLinked: true,
    commitCount: 2,
    linesAdded: 3,
    gitlabUsers: [{ displayName: 'Night Owl' }],
    window,
  })
  const summarize = 'summarize_sprint_gitlab_commits'
  // A limit of 0 is raised to 1: below, one commit is listed although two are counted.
  const input = { includeUnmatchedAuthors: true, commitLimitPerUser: 0 }
  const scope = { type: 'sprint', sprintId: sprint.id } as const
  const summary = await callTool(summarize, input, { scope })
  // Arrays must have the same length here, so Éva Berg is the one unmatched author. Commit 20
  // shows up in neither list, so the query for the sprint's window leaves it out. No GitLab
  // project is stored in this test, yet commits are found, so an empty list of project ids must
  // not exclude everything.
  expect(summary).toMatchObject({
    participants: [{ jiraUser: eva, ticketKeys: ['PAY-1'], commitCount: 2, linesAdded: 3 }],
    unmatchedAuthors: [{ author: 'Éva Berg', commitCount: 1 }],
  })
  expect(summary.participants[0].commits).toHaveLength(1)
  // Without a sprint id and without a sprint scope there is nothing to summarize.
  expect(await callTool(summarize, {})).toEqual({
    error: expect.stringMatching(/^Pass a sprintId or select/),
  })

  // Both copies keep the name One but lie in projects p2 and p3, which makes the name ambiguous
  // once they are stored.
  const others = ['2', '3'].map(number => ({ ...sprint, id: `c:sprint:${number}`, projectId: `p${number}` }))
  const asked = (sprintId: string, projectId?: string) =>
    callTool(summarize, { sprintId }, { scope: { type: 'space', projectId } })
  // While only one sprint has the name, it is found in any case of letters and without a project.
  expect(await asked('ONE')).toMatchObject({ sprint: { id: sprint.id } })
  expect(await asked('Two')).toEqual({
    error: 'Sprint not found in the local cache: Two. The latest are: One.',
  })
  upsertSprints(
    'c',
    others.map(other => ({ ...other, ...dates, source: { ...source, externalId: other.id } })),
  )
  // The project of the talk decides between namesakes; without one, the error lists the ids to
  // choose from.
  expect(await asked('One', 'p2')).toMatchObject({ sprint: { id: 'c:sprint:2' } })
  expect(await asked('One')).toEqual({
    error: 'Several sprints are called "One". Pass an id: c:sprint:1, c:sprint:2, c:sprint:3.',
  })
})

// The two changed paths are src/a.ts and b.ts, so the number of files returned shows which folder
// was meant.
test('files are ranked below a folder as a shell writes it', async () => {
  connect('gitlab', 'g')
  const commit = sampleCommit(1)
  upsertGitLabProjects('g', [sampleGitLabProject(1)])
  upsertGitCommits('g', [commit])
  upsertCommitChangedPaths(
    commit.id,
    ['src/a.ts', 'b.ts'].map(path => ({ path, changeType: 'modified' })),
  )
  const below = async (pathPrefix: string) =>
    (await callTool('query_file_churn', { pathPrefix })).files.length
  // The first two spellings both mean src and find one file, the dot means the root and finds
  // both, and lib finds none.
  expect([await below('./src/'), await below('/src'), await below('.'), await below('lib')]).toEqual([
    1, 1, 2, 0,
  ])
})

// The tool reads at most 5000 commits. With 4999 stored there is no note; with 5001 the oldest is
// left out and the note names the time of the oldest one that was read.
test('a window with more commits than are read at once says where the count begins', async () => {
  connect('gitlab', 'g')
  upsertGitLabUsers('g', [{ id: gitlabUserId('g', '1'), displayName: 'Eva', providerId: 'gitlab' }])
  // Date.UTC carries minutes above 59 into hours and days, so each number up to 5000 gives a time
  // of its own.
  const minute = (number: number) => new Date(Date.UTC(2025, 0, 1, 0, number)).toISOString()
  const commit = (number: number) =>
    sampleCommit(0x10000 + number, { authorName: 'Eva', authorEmail: '', committedAt: minute(number) })
  // These are the numbers 2 to 5000. Numbers 0 and 1 follow later and are older than all of them.
  upsertGitCommits(
    'g',
    Array.from({ length: 4999 }, (_, number) => commit(number + 2)),
  )
  expect(await callTool('get_person_activity', { nameOrEmail: 'eva' })).not.toHaveProperty('note')
  upsertGitCommits('g', [commit(0), commit(1)])
  // Of the numbers 0 to 5000 the newest 5000 are 1 to 5000, so the count begins at minute 1.
  expect(await callTool('get_person_activity', { nameOrEmail: 'eva' })).toMatchObject({
    commitCount: 5000,
    note: expect.stringContaining(`before ${minute(1)}`),
  })
})

// The text "ian brown" also occurs inside "Brian Brown", so a plain search for parts would find
// both. A full name has to win over a part.
test('somebody can be asked for whose name is part of another name', async () => {
  connect('jira', 'c')
  connect('gitlab', 'g')
  const names = ['Brian Brown', 'Ian Brown']
  upsertUsers(
    'c',
    names.map(displayName => ({ id: `c:user:${displayName}`, displayName })),
  )
  upsertGitLabUsers(
    'g',
    names.map(displayName => ({ id: gitlabUserId('g', displayName), displayName, providerId: 'gitlab' })),
  )
  upsertGitCommits(
    'g',
    names.map((authorName, number) => sampleCommit(number + 1, { authorName, authorEmail: '' })),
  )
  const activity = (nameOrEmail: string) => callTool('get_person_activity', { nameOrEmail })
  const ian = await activity('ian brown')
  expect(ian).toMatchObject({
    jiraUser: { displayName: 'Ian Brown' },
    gitlabUsers: [{ displayName: 'Ian Brown' }],
    commitCount: 1,
  })
  // A clear match carries no warning; "brown" alone fits both people equally and gets one.
  expect(ian).not.toHaveProperty('warning')
  expect((await activity('brown')).warning).toContain('Several people match: Brian Brown, Ian Brown.')
})

// The same reads run twice, before and after cloning, and must give the same text; only the
// reported source changes from api to mirror.
test('code is read from its copy here, else from GitLab, and long texts in pages', async () => {
  const connected = await connectTestGitLab()
  const { site, connection, access } = connected
  // Six characters times 2,000 make 12,000, which is read as a page of 8,000 and one of 4,000.
  const long = 'ferry '.repeat(2_000)
  const files = { 'src/a.txt': long, 'b.txt': 'ferry\n'.repeat(900), 'c.txt': 'x'.repeat(5_000) }
  const [sha = ''] = await site.push({ message: 'Add boats', files })
  const project = storeTestProject(connected)
  const attached = { id: 'r', sessionId: 's', label: 'Shop', addedAt: '' }
  const resources: BrainstormResource[] = [
    { ...attached, resourceType: 'gitlab_project', resourceId: project.id },
  ]
  // The repository is asked for in capitals and by part of its path. The input is spread last, so
  // a call can name another repoPath.
  const call = (name: string, input: object) => callTool(name, { repoPath: 'SHOP', ...input }, { resources })
  const readAll = async () => {
    const pages = []
    // Follows nextOffset from page to page until a page has none, as a model would. The joined
    // pages must equal the file, without gaps or overlaps.
    for (let offset = 0; offset !== undefined; offset = pages.at(-1).file.nextOffset)
      pages.push(await call('read_repo_file', { filePath: 'src/a.txt', offset }))
    expect(pages.map(({ file }) => file.content).join('')).toBe(long)
    expect(pages.map(({ file }) => [file.content.length, file.truncated])).toEqual([
      [8_000, true],
      [4_000, undefined],
    ])
    return pages[0].source
  }
  /** Models write paths as a shell does. */
  const readPaths = async () => {
    // The root holds the folder src and two files, hence three entries for each way of writing it.
    for (const path of ['.', './', '/'])
      expect((await call('browse_repo_tree', { path })).entries).toHaveLength(3)
    for (const path of ['./src/', '/src'])
      expect((await call('browse_repo_tree', { path })).entries).toMatchObject([{ path: 'src/a.txt' }])
    expect((await call('read_repo_file', { filePath: './c.txt' })).file.totalLength).toBe(5000)
  }
  expect(await callTool('browse_repo_tree', {})).toEqual({
    error: 'No repos are attached to this session. Ask the user to attach one via "Add context" first.',
  })
  expect(await call('browse_repo_tree', { repoPath: 'boat' })).toEqual({
    error: 'No attached repo matches "boat".',
  })
  // No mirror exists yet, so files come from the API, while path history, which needs a mirror, is
  // refused.
  expect(await readAll()).toBe('api')
  await readPaths()
  expect(await call('git_log_for_path', { filePath: 'src' })).toEqual({
    error: 'This repo has no ready local mirror. Clone it from the Repos view to enable path history.',
  })

  // Cloning alone isn't what the test relies on: the project record must also say ready and where
  // the copy lies.
  const mirrorPath = await cloneGitLabMirror({ connection, access }, project)
  updateGitLabProjectMirror(project.id, { mirrorStatus: 'ready', mirrorPath })
  expect(await readAll()).toBe('mirror')
  await readPaths()
  for (const filePath of ['src', '/src/', '.'])
    expect(await call('git_log_for_path', { filePath })).toMatchObject({
      commits: [{ sha: sha.slice(0, 8), title: 'Add boats' }],
    })
  // A repository without matches is still listed with an empty result, so the model can tell that
  // it was searched.
  const [found] = await call('search_repo_code', { query: 'nowhere' })
  expect(found).toEqual({ repo: 'quartz/shop', source: 'mirror', matches: [] })
  const [shouted] = await call('search_repo_code', { query: 'FERRY' })
  expect(shouted.matches[0]).toMatchObject({ path: 'b.txt', line: 1 })

  // get_commit_diff looks the commit up in the store before it asks GitLab, so the sample commit
  // is stored with the sha that was really pushed.
  const id = gitCommitId(connection.id, '41', sha)
  upsertGitCommits(connection.id, [{ ...sampleCommit(1), id, projectId: project.id, sha }])
  // Seven characters of a sha are enough to find the commit; six, tried below, are not.
  const diff = await call('get_commit_diff', { sha: sha.slice(0, 7) })
  expect(diff).toMatchObject({ truncated: true, totalFiles: 3 })
  // The three diffs together exceed the budget, so the last one shown is cut to make the sum
  // exactly 8,000.
  const length = diff.files.reduce((sum: number, file: { diff: string }) => sum + file.diff.length, 0)
  expect(length).toBe(8_000)
  expect(await call('get_commit_diff', { sha: sha.slice(0, 6) })).toEqual({
    error: `Commit not found in cache: ${sha.slice(0, 6)}`,
  })

  // The record still says ready but the folder doesn't exist. The model gets a plain sentence that
  // doesn't reveal the path.
  updateGitLabProjectMirror(project.id, { mirrorStatus: 'ready', mirrorPath: `${mirrorPath}/gone` })
  expect(await call('git_log_for_path', { filePath: 'src' })).toEqual({
    error: "This repo's local mirror can't be read at the moment.",
  })

  // The path of this repository contains that of the other.
  const other = storeTestProject(connected, { ...site.projects[0]!, id: 42, path: 'new-quartz/shop' })
  // The call helper holds this same array, so later calls see both repositories. A full path must
  // then pick its own repository, although new-quartz/shop contains it.
  resources.push({ ...attached, resourceType: 'gitlab_project', resourceId: other.id })
  const asked = { repoPath: 'quartz/shop', filePath: 'c.txt' }
  expect(await call('read_repo_file', asked)).toMatchObject({ repo: 'quartz/shop' })
})
