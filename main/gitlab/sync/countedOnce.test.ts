/*
 * Checks that work which reaches GitLab in several forms is counted once: rebased branches, merges
 * that were only tried, and squashed merge requests. The tests push such commits to a test site,
 * sync, and compare the listed commits, the ticket links or the sums of lines. They share a helper
 * that connects GitLab and Jira, and one that writes the same branch again with other commit
 * times. Some edit or delete stored rows between syncs, to see the counting put right from what is
 * left.
 */
import { beforeEach, expect, test } from 'vitest'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { GitLabMergeRequest } from '../../../test/gitlab/siteData'
import type { GitLabSite } from '../../../test/gitlab/startGitLabSite'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import {
  getGitCommitByShaFromDb,
  listGitCommitAuthorsFromDb,
  searchGitCommitsFromDb,
} from '../../store/gitlab/commitQueries'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { deleteGitCommitsByIds } from '../../store/gitlab/gitCommits'
import { countMergesOnce } from '../../store/gitlab/repeatedCommits'
import { sumUpCommits } from '../../store/insights/analyticsRows'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { cloneGitLabMirror } from '../mirrors/cloneGitLabMirror'
import { manualLinkCommitTicket, manualUnlinkCommitTicket } from '../ticketLinks'
import { checkGitLabFreshness } from './checkGitLabFreshness'
import { connect, hoursAgo, sync } from './testing'

beforeEach(() => void openTestStore())

async function connectWithJira() {
  const connected = await connect()
  connected.project.lastActivityAt = hoursAgo(0)
  // The copy keeps the other fields of the GitLab connection, so this Jira stands beside it in the
  // same workspace. The tickets have to be stored before a sync, because only keys of stored
  // tickets are linked.
  upsertConnectionToDb({ ...connected.connection, id: 'c', providerId: 'jira' })
  upsertTickets('c', [sampleTicket(1), sampleTicket(2)])
  await connected.site.push({ message: 'Begin', committedAt: hoursAgo(30) })
  return connected
}

const titlesOf = (ticket: number) =>
  listCommitsForTicketFromDb(`c:ticket:${ticket}`).map(({ title }) => title)

/** The commits of a branch. A person wrote the first two, and a script the others within one second. */
const TOPIC = [
  { message: 'PAY-1 Pay', authoredAt: hoursAgo(20) },
  { message: 'PAY-1 Pay twice', authoredAt: hoursAgo(19) },
  ...['Bump', 'Tidy', 'Bump'].map(message => ({ message, authoredAt: hoursAgo(18) })),
]

/**
 * Writes the branch as a rebase would: messages and authoring times stay, while commit times and
 * file contents change, so each call makes new commits. The two named Bump share message and
 * authoring time, so those alone can't tell them apart. Returns the shas in the order of TOPIC.
 */
function pushTopic(site: GitLabSite, committed: number) {
  // Only the first commit starts the branch anew from main. The others follow on it.
  const [first, ...others] = TOPIC.map((commit, index) => ({
    ...commit,
    branch: 'topic',
    files: { [String(index)]: String(committed) },
    committedAt: hoursAgo(committed),
  }))
  return site.push([{ ...first!, afresh: true, from: 'main' }, ...others])
}

test('a branch that was rebased is told once, with what people decided about its commits', async () => {
  const { site, connection, commits } = await connectWithJira()
  const [pay, twice] = await pushTopic(site, 15)
  await sync()
  const idOf = (sha?: string) => searchGitCommitsFromDb(connection.id, sha!)[0]!.id
  const [payId, twiceId] = [idOf(pay), idOf(twice)]
  // Undoes a link that the sync made. The decision has to hold for the later forms of the commit,
  // which mention PAY-1 just the same.
  manualUnlinkCommitTicket(payId, 'c:ticket:1')
  // Each round moves main on and rebases the branch onto it. The link to ticket 2 is made at the
  // end of the first round, so it shows only in the second.
  for (const committed of [10, 5]) {
    await site.push({ message: `Meanwhile ${committed}`, committedAt: hoursAgo(committed) })
    await pushTopic(site, committed)
    await sync()
    expect([titlesOf(1), titlesOf(2)]).toEqual([
      ['PAY-1 Pay twice'],
      committed === 5 ? ['PAY-1 Pay twice'] : [],
    ])
    // People link the earlier state of the commit, which the page may still show.
    if (committed === 10) manualLinkCommitTicket(twiceId, 'c:ticket:2', 'PAY-2')
  }
  // Three pushes of the branch leave its five commits listed once, beside the three on main.
  const counted = commits().map(({ title }) => title)
  expect(counted.toSorted()).toEqual(
    ['Begin', 'Meanwhile 10', 'Meanwhile 5', ...TOPIC.map(({ message }) => message)].sort(),
  )
  expect(counted.filter(title => title.startsWith('PAY'))).toEqual(['PAY-1 Pay twice', 'PAY-1 Pay'])
  // The sha of the first push still finds the same row, so links and pages that hold its id keep
  // working.
  expect(idOf(twice)).toBe(twiceId)
})

test.each(['with', 'without'])(
  'a branch that an earlier version stored twice, %s a clone, is told once, also when it is rebased again',
  async withClone => {
    const { site, connection, project, commits } = await connectWithJira()
    const isFresh = async () => (await checkGitLabFreshness(connection)).freshness === 'up_to_date'
    for (const committed of [15, 12]) {
      await pushTopic(site, committed)
      await sync()
    }
    await site.push({ message: 'Meanwhile', committedAt: hoursAgo(10) })
    const { projects } = await sync()
    // With a clone, the histories are read from GitLab as well as from the mirror: the mirror
    // lacks the commits from before the rebase.
    if (withClone === 'with')
      await cloneGitLabMirror({ connection, access: site.account.token }, projects[0]!)
    // Forgets what tells repeated commits apart, as in a store that an earlier version wrote. Both
    // forms of the branch then count: 2 commits on main and 2 times 5 make 12.
    getDb().exec(`UPDATE git_commits SET authored_at = NULL, uncounted = 0;
                  UPDATE gitlab_projects SET commits_since = NULL`)
    expect(commits()).toHaveLength(2 + 2 * TOPIC.length)
    // An update is enough for that to be put right: nobody has to push first.
    project.lastActivityAt = hoursAgo(2)
    // The project has had no new activity, so the missing history alone has to call for a sync.
    expect(await isFresh()).toBe(false)
    await sync()
    expect(await isFresh()).toBe(true)
    // Reading the history again brings the 12 down to 7, which is 2 on main and 5 of the branch.
    expect(commits()).toHaveLength(2 + TOPIC.length)
    project.lastActivityAt = hoursAgo(0)
    // A third form of the branch has to replace the second in the count, so it stays at 7.
    await pushTopic(site, 5)
    await sync()
    expect(commits()).toHaveLength(2 + TOPIC.length)
  },
)

test('a merge counts once its request is merged, and none that GitLab only tried', async () => {
  const { site, connection, project, commits } = await connectWithJira()
  // Makes a merge whose message names its request. With a ref as the branch it is one that GitLab
  // tried, and without one it lands on main.
  const merge = (iid: number, hour: number, branch?: string) => ({
    message: `Merge branch 'topic' into 'main'\n\nPay\n\nSee merge request quartz/shop!${iid}`,
    from: 'main',
    merges: 'topic',
    branch,
    committedAt: hoursAgo(hour),
  })
  const request = {
    iid: 1,
    title: 'Pay',
    authorId: 7,
    sourceBranch: 'topic',
    targetBranch: 'main',
    createdAt: hoursAgo(9),
    updatedAt: hoursAgo(9),
  }
  // Syncs first, then gives the commit times of the merges that are counted.
  const merges = async () => {
    await sync()
    return commits().flatMap(({ title, committedAt }) => (title.startsWith('Merge') ? committedAt : []))
  }
  await pushTopic(site, 15)
  const author = { name: 'Ada', email: 'ada@team.example' }
  // Two tries for request 1, the second written afresh, and one for request 2, which the project
  // doesn't list.
  await site.push({ ...merge(1, 9, 'refs/merge-requests/1/merge'), author })
  await site.push({ ...merge(1, 8, 'refs/merge-requests/1/merge'), afresh: true })
  await site.push(merge(2, 7, 'refs/merge-requests/2/merge'))
  project.mergeRequests = [{ ...request, state: 'opened' }]
  // The merge of the first request was only tried. The second request isn't known, so its merge counts.
  expect(await merges()).toHaveLength(1)
  await site.push({ ...merge(1, 3), from: undefined })
  project.mergeRequests = [{ ...request, state: 'merged', updatedAt: hoursAgo(0) }]
  // The real merge is 3 hours old and the one of the unknown request 7, so the bounds of 4 and 6
  // hours tell them apart. Both tries for request 1 stay out.
  const [real, unknown, ...others] = await merges()
  expect([real! > hoursAgo(4), unknown! < hoursAgo(6), others]).toEqual([true, true, []])
  // Ada has only commits that aren't listed, and choosing her as the author would find nothing.
  expect(listGitCommitAuthorsFromDb(connection.id)).toEqual([site.account.name])
})

test.each([
  ['several commits', ['Pay', 'Pay twice']],
  ['one commit', ['Pay']],
  ['one commit with another message', ['Pay once']],
])('the lines of a merge request that was squashed count once: %s', async (_, messages) => {
  const { site, connection, project } = await connectWithJira()
  // Each commit adds a file of its own with two lines, so the branch is worth 4 lines in the first
  // case and 2 in the others.
  const branch = messages.map((message, index) => ({
    message,
    branch: 'topic',
    files: { [String(index)]: 'one\ntwo\n' },
    committedAt: hoursAgo(9 - index),
  }))
  const written = await site.push(branch)
  const request: GitLabMergeRequest = {
    iid: 1,
    title: 'Pay',
    state: 'opened',
    sourceBranch: 'topic',
    targetBranch: 'main',
    authorId: 7,
    createdAt: hoursAgo(5),
    updatedAt: hoursAgo(5),
  }
  project.mergeRequests = [request]
  // Has to come before the sync, which then reads the branch's commits together with what the
  // squash made of them.
  await site.squash(request)
  const { projects } = await sync()
  const [{ id, pathWithNamespace }] = projects as [GitLabProject]
  const period = { since: hoursAgo(99), until: hoursAgo(0) }
  const lines = () => sumUpCommits(connection.id, [id], period).lines
  // Were the squashed commit counted beside the branch, two commits would give 8 lines instead of
  // 4.
  expect(lines()).toBe(2 * messages.length)

  // Once the branch's own commits are gone, its lines are known from the squashed commit alone.
  const isSquashed = request.squashCommitSha !== request.sha
  // A single commit whose message equals the title isn't written anew by the squash. Deleting it
  // leaves nothing to count, hence 0 lines in that case.
  deleteGitCommitsByIds(written.map(sha => getGitCommitByShaFromDb(connection.id, id, sha)!.id))
  // The choice of what counts is stored, so it has to be made again after rows were deleted.
  countMergesOnce(id, pathWithNamespace)
  expect(lines()).toBe(isSquashed ? 2 * messages.length : 0)
})
