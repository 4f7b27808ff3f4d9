/*
 * Runs whole syncs against a scripted GitLab site and checks what ends up in the store, in the
 * warnings or among the requests. Each test starts from a fresh test store, connects, pushes or
 * serves commits, and then calls `sync` once or several times, changing the site in between. Where
 * a later sync has to read a project again, `lastActivityAt` is moved forward first: a project
 * whose last activity lies an hour or more before its last reading is passed over. Times are given
 * in hours before now, so a larger number means an older commit.
 */
import { beforeEach, expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import { removeConnectionFromDb, upsertConnectionToDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { listCommitChangedPathsFromDb } from '../../store/gitlab/commitChangedPaths'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { listGitLabUsersFromDb } from '../../store/gitlab/gitlabUsers'
import { listIdentityLinksFromDb, upsertIdentityLink } from '../../store/gitlab/identityLinks'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { listGitLabUsersForMapping } from '../identities/listGitLabUsersForMapping'
import { cloneGitLabMirror } from '../mirrors/cloneGitLabMirror'
import { manualLinkCommitTicket, manualUnlinkCommitTicket } from '../ticketLinks'
import { checkGitLabFreshness } from './checkGitLabFreshness'
import { connect, hoursAgo, range, serveCommits, sync } from './testing'

beforeEach(() => void openTestStore())

/**
 * The Jira connection borrows the remaining fields of the GitLab one. Its id `c` is the prefix of
 * the ticket and user ids in the tests, such as `c:ticket:1`. The tickets are stored before the
 * first sync, so that commit messages can be linked to them.
 */
async function connectWithJira() {
  const connected = await connect()
  upsertConnectionToDb({ ...connected.connection, id: 'c', providerId: 'jira' })
  upsertTickets('c', [sampleTicket(1), sampleTicket(2)])
  return connected
}

test('a commit whose lines GitLab fails to count hides no other', async () => {
  const { site, project, commits } = await connect()
  const [huge] = await site.push([
    { message: 'All pictures', files: { a: 'a\n' }, committedAt: hoursAgo(3) },
    { message: 'One line', files: { b: 'b\n' }, committedAt: hoursAgo(2) },
  ])
  project.uncountable = [huge!]
  // A 502 comes from before GitLab, which has counted no lines yet: the same request is worth sending again.
  site.on(/repository\/commits\?/, 502, 1)
  expect((await sync()).warnings).toBeUndefined()
  expect(commits().map(({ title }) => title)).toEqual(['One line', 'All pictures'])
  // The 502 is answered by repeating the request. The 500 comes from the uncountable commit, and
  // since the sync accepts commits that lack their lines, a third request brings both.
  expect(site.asked(/repository\/commits\?/).map(({ status }) => status)).toEqual([502, 500, 200])
})

test('a week of work that is pushed at once into a busy repository arrives whole', async () => {
  const { site, project, commits } = await connect()
  serveCommits(site, range(1, 601))
  await sync()
  expect(commits()).toHaveLength(500)
  // These 168 hours are the week. 195 commits are newer, so only the first few late ones fall
  // among the 200 that are read in any case. Their missing parents have to carry the reading on to
  // the rest.
  const late = range(195.5, 363.5)
  serveCommits(site, [...range(1, 601), ...late])
  project.lastActivityAt = hoursAgo(0)
  await sync()
  expect(commits().filter(({ title }) => title.endsWith('.5'))).toHaveLength(late.length)
})

test('a clock that was ahead during a sync hides nothing afterwards', async () => {
  const { site, project, commits } = await connect()
  await site.push({ message: 'One', committedAt: hoursAgo(3) })
  // What this sync notes as its beginning lies 30 days ahead. Taken at its word, it would make the
  // project look idle and leave out the merge request below. Being over an hour ahead, it is
  // ignored.
  site.now = () => Date.now() + 30 * DAY_MS
  await sync()
  site.now = () => Date.now()
  await site.push({ message: 'Two', committedAt: hoursAgo(1) })
  project.lastActivityAt = hoursAgo(1)
  project.mergeRequests = [
    {
      iid: 1,
      title: 'Two',
      state: 'opened',
      sourceBranch: 'topic',
      targetBranch: 'main',
      authorId: 7,
      createdAt: hoursAgo(1),
      updatedAt: hoursAgo(1),
    },
  ]
  await sync()
  expect(commits()).toHaveLength(2)
  expect(getDb().prepare('SELECT iid FROM gitlab_merge_requests').pluck().all()).toEqual([1])
})

test('a project that was hidden for an hour comes back with its files and what people linked', async () => {
  const { site, connection, project, commits } = await connectWithJira()
  await site.push([
    { message: 'PAY-1 One', files: { a: '1' }, committedAt: hoursAgo(4) },
    { message: 'Two', files: { b: '1' }, committedAt: hoursAgo(3) },
  ])
  const { projects } = await sync()
  // The clone needs the project's stored record, so it follows the first sync. The changed files
  // that are expected below can only come from a mirror.
  await cloneGitLabMirror({ connection, access: site.account.token }, projects[0]!)
  const [two, one] = commits()
  // Both decisions go against the messages: the first commit names PAY-1 and loses that link, the
  // second names no ticket and gets one. A later sync that linked by message alone would undo
  // them.
  manualUnlinkCommitTicket(one!.id, 'c:ticket:1')
  manualLinkCommitTicket(two!.id, 'c:ticket:2', 'PAY-2')

  // Without members the account no longer sees the project. Giving user 7 access again further
  // down brings it back.
  project.members = {}
  await sync()
  expect(commits()).toEqual([])
  project.members = { 7: 40 }
  await sync()
  expect(commits().map(({ id }) => listCommitChangedPathsFromDb(id).map(({ path }) => path))).toEqual([
    ['b'],
    ['a'],
  ])
  expect([1, 2].map(number => listCommitsForTicketFromDb(`c:ticket:${number}`))).toMatchObject([
    [],
    [{ title: 'Two' }],
  ])
  // The connection is removed while the project is hidden, so the links that were kept for its
  // return have to go as well.
  project.members = {}
  await sync()
  removeConnectionFromDb(connection.id)
  expect(getDb().prepare('SELECT * FROM commit_ticket_links').all()).toEqual([])
})

// A member's id ends in a number, as in `gitlab-user:7`, and an author's in an address. An author
// whose address or name is just "7" could thus end up with the member's id.
test("an author who is known by a number alone takes no member's place", async () => {
  const { site } = await connectWithJira()
  await site.push([
    { message: 'One', committedAt: hoursAgo(4), author: { name: 'Mallory', email: '7' } },
    { message: 'Two', committedAt: hoursAgo(3), author: { name: '7', email: '' } },
  ])
  await sync()
  const { gitlabUsers } = await listGitLabUsersForMapping()
  expect(gitlabUsers.map(({ displayName }) => displayName)).toEqual([site.account.name])
})

test('whoever is a member and commits is one person, also when the commits were linked before', async () => {
  const { site, connection } = await connectWithJira()
  upsertUsers('c', [{ id: 'c:user:1', displayName: 'Robin' }])
  await site.push([
    { message: 'One', committedAt: hoursAgo(4) },
    { message: 'Two', committedAt: hoursAgo(3), author: { name: 'Ada', email: 'ada@home.example' } },
    { message: 'Three', committedAt: hoursAgo(3), author: { name: 'Ada', email: 'ada@team.example' } },
  ])
  site.users.push({ id: 8, username: 'ada', name: 'Ada', email: 'ada@team.example' })
  // The list of members fails once, so the first sync knows Robin only as the author of a commit.
  // The manual link is made to that author and has to move to member 7 when the second sync gets
  // the list.
  site.on(/members\/all/, 404, 1)
  await sync()
  const author = `${connection.id}:gitlab-user:robin@example.com`
  const link = { jiraConnectionId: 'c', gitlabConnectionId: connection.id, jiraUserId: 'c:user:1' }
  upsertIdentityLink({ ...link, gitlabUserId: author, linkSource: 'manual' })
  site.projects[0]!.lastActivityAt = hoursAgo(0)
  await sync()
  expect(listIdentityLinksFromDb('c', connection.id)).toMatchObject([
    { gitlabUserId: `${connection.id}:gitlab-user:7` },
  ])
  const { gitlabUsers } = await listGitLabUsersForMapping()
  // Two people may be called Ada, so nobody knows which of them the member is.
  expect(gitlabUsers.map(({ displayName, email = '' }) => `${displayName} ${email}`).sort()).toEqual([
    'Ada ',
    'Ada ada@home.example',
    'Ada ada@team.example',
    'Robin Ferrer robin@example.com',
  ])
})

test("a member's commits stay theirs after they used a second address", async () => {
  const { site, connection, project } = await connect()
  const member = { id: 8, username: 'ada', name: 'Ada', email: 'ada@team.example' }
  site.users.push(member)
  // In the first round one author is called Ada, and the member gets her address. In the second
  // there are two, so the name alone no longer decides, and the stored address must not be lost or
  // replaced.
  for (const email of [member.email, 'ada@home.example']) {
    await site.push({ message: 'Pay', committedAt: hoursAgo(3), author: { name: member.name, email } })
    project.lastActivityAt = hoursAgo(0)
    await sync()
  }
  const stored = listGitLabUsersFromDb(connection.id).find(({ id }) => id.endsWith(`:${member.id}`))
  expect(stored?.email).toBe(member.email)
})

test('later syncs read on backwards, a part at a time, until there is enough to compare with', async () => {
  const { site, connection, project, commits } = await connect()
  const hasNews = async () => (await checkGitLabFreshness(connection)).freshness === 'changes_available'
  // Five hours without activity make the project quiet, so any news reported below comes from
  // history that is still to be read.
  project.lastActivityAt = hoursAgo(5)
  serveCommits(site, range(10, 5010, 1.25))
  await sync()
  expect(commits()).toHaveLength(500)
  // Earlier commits that are missing are news by themselves: nobody has to push first.
  expect(await hasNews()).toBe(true)
  site.on(/until/, 404, 1)
  expect((await sync()).warnings).toBeUndefined()
  // GitLab may fail for good, so a reading that failed is no reason for the next sync.
  expect(await hasNews()).toBe(false)
  await sync()
  // One sync adds a limited part: 500 commits and some 2000 more stay below the 3456 that are
  // wanted, so another sync is needed.
  expect(commits().length).toBeLessThan(2600)
  expect(await hasNews()).toBe(true)
  await sync()
  expect(await hasNews()).toBe(false)
  // 180 days with a commit every 1.25 hours make 3456. The served history goes back 5010 hours,
  // almost 209 days, so the reading has to stop by itself. The bounds leave room for about a page.
  const enough = (180 * 24) / 1.25
  expect(commits().length).toBeGreaterThan(enough - 15)
  expect(commits().length).toBeLessThan(enough + 50)
  site.requests = []
  await sync()
  // With enough history and no activity the project is passed over, which leaves a single request
  // for the whole sync.
  expect(site.requests).toHaveLength(1)
})
