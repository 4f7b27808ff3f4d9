import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import { removeConnectionFromDb, upsertConnectionToDb } from '../../store/connections/connections'
import { listCommitChangedPathsFromDb } from '../../store/gitlab/commitChangedPaths'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { deleteGitCommitsByIds } from '../../store/gitlab/gitCommits'
import {
  listGitLabProjectsFromDb,
  listSelectedGitLabProjectsFromDb,
  setSelectedGitLabProjectsInDb,
} from '../../store/gitlab/gitlabProjects'
import { listGitLabUsersFromDb } from '../../store/gitlab/gitlabUsers'
import { listMergeRequestsForTicketFromDb } from '../../store/gitlab/mergeRequests'
import { upsertTickets } from '../../store/jira/tickets'
import { createTeam } from '../../store/teams/teams'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { cancelGitLabSync, withGitLabSyncSlot } from '../../sync/syncRegistry'
import { cloneGitLabMirror, fetchGitLabMirror } from '../mirrors/cloneGitLabMirror'
import { persistMirrorCommits } from '../mirrors/persistMirrorCommits'
import { syncGitLab } from './syncGitLab'
import { connect, hoursAgo, range, serveCommits, stop, sync } from './testing'

vi.mock('../mirrors/persistMirrorCommits', { spy: true })
beforeEach(() => void openTestStore())

test('brings commits, merge requests and people, and links them to their tickets', async () => {
  const { site, connection, project, commits } = await connect()
  upsertConnectionToDb({ ...connection, id: 'c', providerId: 'jira' })
  upsertTickets('c', [sampleTicket(1), sampleTicket(2)])
  await site.push([
    { message: 'PAY-1 Pay twice', committedAt: hoursAgo(5) },
    { message: 'Pay once\n\nSee PAY-2 and PAY-9', committedAt: hoursAgo(4) },
  ])
  project.mergeRequests = [
    {
      iid: 1,
      title: 'Pay once',
      state: 'opened',
      sourceBranch: 'pay-2-once',
      targetBranch: 'main',
      authorId: 7,
      createdAt: hoursAgo(4),
      updatedAt: hoursAgo(4),
    },
  ]
  const told: GitLabSyncProgress[] = []
  const result = await sync({ onProgress: progress => told.push(progress) })
  // Three links: the first commit to PAY-1, the second to PAY-2, and the merge request to PAY-2,
  // which only its branch `pay-2-once` names, in small letters. PAY-9 gives none, as only two
  // sample tickets are stored.
  expect(result).toMatchObject({ projectsSynced: 1, commitsSynced: 2, linksCreated: 3 })
  expect([result.warnings, result.cancelled]).toEqual([undefined, undefined])
  expect(result.projects).toMatchObject([{ selected: true, lastSyncedAt: commits()[0]!.committedAt }])
  expect(listCommitsForTicketFromDb('c:ticket:2')).toMatchObject([{ title: 'Pay once' }])
  expect(listMergeRequestsForTicketFromDb('c:ticket:2')).toMatchObject([{ iid: 1 }])
  // The same person comes twice: as a commit author, known by e-mail address, and as a member,
  // known by number. The two have different ids and aren't merged.
  expect(listGitLabUsersFromDb(connection.id).map(({ email, username }) => [email, username])).toEqual([
    ['robin@example.com', 'robin'],
    ['robin@example.com', 'robin'],
  ])
  expect(told.map(({ phase, message }) => `${phase}: ${message}`)).toEqual([
    'projects: Refreshing GitLab projects',
    'commits: Syncing commits for quartz/shop',
    'commits: Refreshing GitLab members from selected projects',
    'links: Finished linking commits to Jira tickets',
    'complete: GitLab sync complete',
  ])
  expect(told[1]).toMatchObject({ projectPath: 'quartz/shop', projectIndex: 1, projectTotal: 1 })
})

test('asks nothing of a project in which nothing can have happened since it was read', async () => {
  const { site, connection, project, commits } = await connect()
  serveCommits(site, [5, 4])
  // A run lists the projects with one request in any case, so only a second request shows that the
  // project itself was asked.
  const askedOf = async () => {
    site.requests = []
    await sync()
    return site.requests.length > 1
  }
  project.lastActivityAt = hoursAgo(0.5)
  // Activity half an hour old is too fresh to rule out a later push, so the second run asks again
  // although nothing changed.
  expect([await askedOf(), await askedOf()]).toEqual([true, true])
  // GitLab moves a project's last activity once an hour at most: what was pushed within that hour doesn't show.
  project.lastActivityAt = hoursAgo(2)
  expect(await askedOf()).toBe(false)
  deleteGitCommitsByIds([commits()[0]!.id])
  expect([await askedOf(), await askedOf()]).toEqual([true, false])
  // A reading that failed must not count as one. Fresh activity makes this run ask and meet the
  // single 400. With activity two hours old the next run still asks, and only the one after it
  // rests.
  site.on(/repository\/commits\?/, 400, 1)
  project.lastActivityAt = hoursAgo(0)
  await sync()
  project.lastActivityAt = hoursAgo(2)
  expect([await askedOf(), await askedOf()]).toEqual([true, false])
  expect(listGitLabProjectsFromDb(connection.id)).toHaveLength(1)
})

test.each(['a failure', 'a stop'])('a first sync that %s cut short is made good by the next', async end => {
  const { site, commits } = await connect()
  serveCommits(site, range(10, 130))
  // This answer serves one request for the second page and goes before the one that `serveCommits`
  // set, so the next sync gets all pages.
  site.on(
    /repository\/commits\?.*&page=2/,
    async (_, answer) => {
      if (end === 'a failure') return { status: 400, body: 'gone' }
      stop()
      return answer()
    },
    1,
  )
  const { warnings, cancelled } = await sync()
  expect([warnings, cancelled]).toEqual(
    end === 'a failure' ? [['quartz/shop: GitLab API failed (400): gone'], undefined] : [undefined, true],
  )
  expect(commits()).toHaveLength(50)
  await sync()
  // The newest stored commit is no proof that all older ones are there: 50 came with the first
  // page, and the next run has to bring the other 70.
  expect(commits()).toHaveLength(120)
})

test('a sync that never came to its end, as when the process is killed, is made good too', async () => {
  const { site, commits } = await connect()
  serveCommits(site, range(10, 130))
  const arrived = new Promise<void>(resolve => {
    site.on(/repository\/commits\?.*&page=2/, () => new Promise(() => resolve()), 1)
  })
  // A slot of its own lets this run hang on its second page while `sync` works in the default one.
  const killed = withGitLabSyncSlot('killed', cancellation => syncGitLab({ cancellation }))
  await arrived
  await sync()
  expect(commits()).toHaveLength(120)
  // The hanging request would never end by itself. Cancelling lets the run settle before the test
  // is over.
  cancelGitLabSync('killed')
  await killed
})

test('reads all that is new, and what was pushed long after it was made', async () => {
  const { site, project, commits } = await connect()
  project.lastActivityAt = hoursAgo(0)
  // One commit was made on a machine whose clock is years ahead.
  serveCommits(site, [-50_000, ...range(100, 110)])
  const { projects } = await sync()
  // The newest commit lies in the future and can't say how far the sync has come, so the time is
  // that of the second newest, made 100 hours ago.
  expect(projects[0]!.lastSyncedAt).toBe(commits()[1]!.committedAt)
  // Lies between two commits that the first sync has read, at 104 and 105 hours, so asking only
  // for what is newer than those would miss it.
  const late = 104.5
  serveCommits(site, [-50_000, ...range(1, 91, 0.25), ...range(100, 110), late])
  // New are 360 commits at quarter hours and the late one, 361 in all, which with the first 11
  // makes 372. The count is two higher because commits that are read again count too.
  expect(await sync()).toMatchObject({ commitsSynced: 363 })
  expect(commits()).toHaveLength(372)
  expect(commits().some(({ title }) => title === `C${late}`)).toBe(true)
})

test('a project without a push is no failure, nor is one without a repository', async () => {
  const { site } = await connect()
  site.addProject({ lacksRepository: true, repositorySize: 1 })
  expect((await sync()).warnings).toBeUndefined()
})

test('works on the projects of the user and the teams, and picks some only before anyone could', async () => {
  const { site, connection } = await connect()
  for (let number = 1; number <= 6; number += 1) site.addProject({ repositorySize: 1 })
  const chosen = async (projectIds?: string[]) => (await sync({ projectIds })).selectedProjects.length
  // Ids that match nothing give a warning and don't count as a choice: the next run still picks
  // five of the seven projects.
  expect(await sync({ projectIds: ['gone'] })).toMatchObject({
    selectedProjects: [],
    warnings: ['No matching GitLab projects were found for this team.'],
  })
  expect(await chosen()).toBe(5)
  // An empty selection is a choice too, and isn't filled up again.
  setSelectedGitLabProjectsInDb(connection.id, [])
  expect(await chosen()).toBe(0)
  const { id } = listGitLabProjectsFromDb(connection.id)[0]!
  createTeam('default', {
    name: 'Team',
    gitlabConnectionId: connection.id,
    gitlabProjectIds: [id],
    activityWindowHours: 24,
    audioEnabled: false,
    transcriptionEnabled: false,
  })
  // The team's project is synced although the user selected none, whether or not its id is given.
  // Neither run adds it to the user's selection.
  expect([await chosen(), await chosen([id])]).toEqual([1, 1])
  expect(listSelectedGitLabProjectsFromDb(connection.id)).toEqual([])
})

test("leaves room within GitLab's limit on lists of members", async () => {
  const { site } = await connect()
  for (let number = 1; number <= 60; number += 1) site.addProject({ repositorySize: 1 })
  serveCommits(site, [1])
  site.on(/members\/all/, { body: [] })
  const { projects } = await sync()
  // The first run picks five of the 61 projects and asks for five lists. This one works on all 61
  // but asks for no more than 50.
  await sync({ projectIds: projects.map(({ id }) => id) })
  expect(site.asked(/members\/all/)).toHaveLength(5 + 50)
})

test('a mirror tells the files of every commit that the run brought', async () => {
  const { site, connection, commits } = await connect()
  await site.push({ message: 'One', files: { a: '1' }, committedAt: hoursAgo(9) })
  const { projects } = await sync()
  const from = { connection, access: site.account.token }
  await cloneGitLabMirror(from, projects[0]!)
  // This sync reads the mirror once as far back as it goes.
  await sync()
  // `Late` is older than the commit already read, so a reading that starts from the newest known
  // date would pass it by.
  await site.push([
    { message: 'Late', files: { late: '1' }, branch: 'late', committedAt: hoursAgo(20) },
    { message: 'Two', files: { b: '1' }, committedAt: hoursAgo(8) },
    { message: 'Three', files: { c: '1' }, committedAt: hoursAgo(1) },
  ])
  // The first reading breaks off; for the second one the mirror has nothing new.
  vi.mocked(persistMirrorCommits).mockRejectedValueOnce(new Error('No memory'))
  expect((await sync()).warnings).toBeUndefined()
  await sync()
  const paths = () => commits().map(({ id }) => listCommitChangedPathsFromDb(id).map(({ path }) => path))
  expect(paths()).toEqual([['c'], ['b'], ['a'], ['late']])

  await site.push({ message: 'Later', files: { later: '1' }, branch: 'late', committedAt: hoursAgo(19) })
  // The mirror has the commit before the sync does, so the sync can't go by what its own fetch
  // brings to tell whose files are still to be read.
  await fetchGitLabMirror(from, projects[0]!)
  await sync()
  expect(paths()).toEqual([['c'], ['b'], ['a'], ['later'], ['late']])
})

test.each(['refs/heads/late', 'refs/tags/late'])(
  '%s, which can be no file here, keeps back no commit of the others',
  async late => {
    const { site, connection, commits } = await connect()
    await site.push({ message: 'One', files: { a: '1' }, committedAt: hoursAgo(9) })
    const { projects } = await sync()
    const mirror = await cloneGitLabMirror({ connection, access: site.account.token }, projects[0]!)
    // This sync reads the mirror once as far back as it goes.
    await sync()
    // Git keeps a loose ref as a file of that name. A directory stands in its way, and the file
    // inside keeps git from clearing it away as empty.
    mkdirSync(join(mirror, late))
    writeFileSync(join(mirror, late, 'other.lock'), '')
    await site.push([
      { message: 'Late', files: { late: '1' }, branch: late, committedAt: hoursAgo(2) },
      { message: 'Two', files: { b: '1' }, committedAt: hoursAgo(1) },
    ])
    await sync()
    expect(commits()[0]!.title).toBe('Two')
    expect(listCommitChangedPathsFromDb(commits()[0]!.id)).toMatchObject([{ path: 'b' }])
  },
  30_000,
)

test.each([/projects\?/, /repository/])(
  'leaves nothing behind for a connection that has gone: %s',
  async asked => {
    const { site, connection, commits } = await connect()
    serveCommits(site, [5, 4])
    // The held request lets the connection vanish in the middle of the run. Waiting for its
    // arrival makes sure that the run has got that far.
    const held = site.hold(asked)
    const syncing = sync()
    await held.arrived
    removeConnectionFromDb(connection.id)
    held.release()
    expect(await syncing).toMatchObject({ commitsSynced: 0, cancelled: true, projects: [] })
    expect([commits(), listGitLabUsersFromDb(connection.id)]).toEqual([[], []])
  },
)

test('a stop while the projects are listed ends the run', async () => {
  const { site } = await connect()
  const listing = site.hold(/projects\?/)
  const syncing = sync()
  await listing.arrived
  stop()
  listing.release()
  expect(await syncing).toMatchObject({ projectsSynced: 0, commitsSynced: 0, cancelled: true })
})
