/*
 * Checks what is gathered about a team's members and the daily brief made from it. Each test fills
 * a newly opened store, creates a team and reads the result for a fixed `now`. The first group
 * covers who gets which tickets, status changes, comments and commits; the second covers the
 * brief's facts, its blockers and the summaries that a model adds. A scripted gateway stands in
 * for the model, so the facts can be compared with and without its words.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { ChatBody } from '../../test/gateway/gateway'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { storeSecret } from '../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../store/connections/connections'
import { getDb } from '../store/database'
import { upsertCommitTicketLinks } from '../store/gitlab/commitTicketLinks'
import { upsertGitLabUsers } from '../store/gitlab/gitlabUsers'
import { upsertGitLabMergeRequests } from '../store/gitlab/mergeRequests'
import { upsertMrTicketLinks } from '../store/gitlab/mrTicketLinks'
import { upsertComments } from '../store/jira/comments'
import { listLastMoves } from '../store/jira/statusEvents'
import { getTeamBrief } from '../store/teams/teamBriefs'
import { setTeamMembers } from '../store/teams/teamMembers'
import { createTeam, deleteTeam } from '../store/teams/teams'
import { sampleMergeRequest } from '../store/testing/sampleMergeRequest'
import { saveWorkspacePreferencesToDb } from '../store/workspaces/preferences'
import { parseBriefSummaries } from './briefSummaries'
import { buildTeamActivity } from './teamActivity'
import { computeMemberBlockers, generateBriefsForWorkspaceTeams, generateTeamBrief } from './teamBrief'
import {
  daysAgo,
  linkIdentity,
  now,
  openInsightsStore,
  people,
  project,
  storeCommit,
  storeTicket,
} from './testing'

const { ada, bob } = people
const gitlabProject = 'g:gitlab-project:1'

/**
 * Creates a team with a window of 24 hours and three members, and returns its id. Guest has no
 * Jira user, so no tickets can be found for this member, and commits only by the exact displayed
 * name. `changes` come last in the object and so win over the defaults.
 */
function storeTeam(changes: Partial<Parameters<typeof createTeam>[1]> = {}): string {
  const team = createTeam('default', {
    name: 'Payments',
    jiraConnectionId: 'c',
    jiraProjectId: project,
    gitlabConnectionId: 'g',
    gitlabProjectIds: [gitlabProject],
    activityWindowHours: 24,
    audioEnabled: false,
    transcriptionEnabled: false,
    ...changes,
  })
  setTeamMembers(team.id, [
    { id: 'm1', displayName: 'Ada', jiraUserId: 'ada', sortOrder: 1 },
    { id: 'm2', displayName: 'Bob', jiraUserId: 'bob', sortOrder: 2 },
    { id: 'm3', displayName: 'Guest', sortOrder: 3 },
  ])
  return team.id
}

beforeEach(() => openInsightsStore())

describe('what a team did', () => {
  // Shortens each member's activity to lists of strings, which makes order and membership easy to
  // compare. Without `hours` the team's own window applies.
  const activity = async (teamId: string, hours?: number) => {
    const { members, ...result } = await buildTeamActivity(teamId, now, hours)
    return {
      ...result,
      members: members.map(({ tickets, statusChanges, comments, commits }) => ({
        tickets: tickets.map(({ key }) => key),
        changes: statusChanges.map(({ ticketKey, toStatusName }) => `${ticketKey} ${toStatusName}`),
        comments: comments.map(({ ticketKey, comment }) => `${ticketKey} ${comment.author.displayName}`),
        commits: commits.map(({ title, linkedJiraKeys }) => [title, ...linkedJiraKeys].join(' ')),
      })),
    }
  }

  test("each member sees their tickets, and what they did to others'", async () => {
    const teamId = storeTeam()
    storeTicket(1, [[30, 'doing']], { assignee: ada }) // untouched for a month, but open
    // Finished 9 days ago, outside the window, so it isn't listed.
    storeTicket(2, [[9, 'done']], { assignee: ada })
    // Bob finished Ada's ticket: the change shows up for Ada because the ticket is hers, and for
    // Bob because he made it.
    storeTicket(3, [[0.5, 'done', 'doing', 'bob']], { assignee: ada })
    // Reporting a ticket is enough to have it, so this one is listed for Ada as well as for its
    // assignee.
    storeTicket(4, [[0.2, 'review', 'doing', 'ada']], {
      assignee: bob,
      reporter: ada,
      updatedAt: daysAgo(0.1),
    })
    // Nobody's ticket, moved by Ada: she gets the change but not the ticket.
    storeTicket(5, [[0.3, 'doing', 'todo', 'ada']])
    // Assigned to Ada, but in a project that isn't the team's.
    storeTicket(6, [], { assignee: ada, projectId: 'c:project:2' })
    // Bob's comments reach him though the ticket isn't his. The one from 1.5 days ago is too old
    // for 24 hours and appears once the window is 48.
    upsertComments('c', 'c:ticket:5', [
      { id: 'new', author: bob, body: { format: 'markdown', body: 'Mine' }, createdAt: daysAgo(0.5) },
      { id: 'old', author: bob, body: { format: 'markdown', body: 'Old' }, createdAt: daysAgo(1.5) },
    ])
    // Puts a category into the stored event that must come out as `other`, as checked further
    // down.
    getDb().exec(`UPDATE ticket_status_events SET to_status_category = 'new' WHERE ticket_id = 'c:ticket:3'`)

    expect((await activity(teamId)).members).toEqual([
      {
        tickets: ['PAY-4', 'PAY-3', 'PAY-1'],
        changes: ['PAY-4 In Review', 'PAY-5 In Progress', 'PAY-3 Done'],
        comments: [],
        commits: [],
      },
      {
        tickets: ['PAY-4'],
        changes: ['PAY-4 In Review', 'PAY-3 Done'],
        comments: ['PAY-5 Bob Ek'],
        commits: [],
      },
      { tickets: [], changes: [], comments: [], commits: [] },
    ])
    const { members } = await buildTeamActivity(teamId, now)
    // Changes come newest first, so the last one is PAY-3, whose stored category was altered
    // above.
    expect(members[1]!.statusChanges.at(-1)!.toStatusCategory).toBe('other')

    // The hours passed in replace the team's 24 in the returned team too, not just in `since`.
    const longer = await activity(teamId, 48)
    expect([longer.team.activityWindowHours, longer.since]).toEqual([48, daysAgo(2)])
    expect(longer.members[1]!.comments).toHaveLength(2)

    // A connection of another workspace must yield nothing, even though the team still names it.
    getDb().exec(`UPDATE connections SET quartzmill_workspace_id = 'another-client' WHERE id = 'c'`)
    expect((await activity(teamId)).members[0]!.tickets).toEqual([])
    // Put back, so that the empty result below can only come from the missing project.
    getDb().exec(`UPDATE connections SET quartzmill_workspace_id = 'default' WHERE id = 'c'`)

    const withoutSpace = await activity(storeTeam({ jiraProjectId: undefined }))
    expect(withoutSpace.members[0]!.tickets).toEqual([])
    deleteTeam(teamId)
    await expect(buildTeamActivity(teamId, now)).rejects.toThrow('Team not found.')
  })

  test('commits are found under every name that a person signs with', async () => {
    const teamId = storeTeam()
    upsertGitLabUsers('g', [
      { id: '7', displayName: 'Élodie', username: 'elo', email: 'elodie@home.example', providerId: 'gitlab' },
    ])
    // Ties Ada's Jira user to the GitLab user stored above. Commits 2 to 4 are signed with that
    // user's details and reach her through this link.
    linkIdentity('ada', 'g:gitlab-user:7')
    // A higher number means an older commit, so the expected lists run from the newest to the
    // oldest.
    const signed = (number: number, authorName: string, authorEmail?: string) =>
      storeCommit(number, number / 100, { authorName, authorEmail })
    // Addresses and names match in any case, accented letters included.
    signed(1, 'x', 'ADA@team.example')
    signed(2, 'ÉLODIE')
    signed(3, 'x', 'Elodie@home.example')
    signed(4, 'elo')
    signed(5, 'Guest')
    // Neither Jira nor GitLab knows Guest, so the name must match exactly, and the small letter
    // rules this commit out.
    signed(6, 'guest')
    // The name fits, but the team doesn't include this GitLab project.
    storeCommit(7, 0.1, { projectId: 'g:gitlab-project:2', authorName: 'Guest' })
    // Matches the full name of Bob's Jira user; the team itself displays him as just "Bob".
    const link = { commitId: signed(8, 'bob ek').id, linkSource: 'message_parse' as const }
    upsertCommitTicketLinks([
      { ...link, id: 'l2', ticketId: 't2', jiraKey: 'PAY-2' },
      { ...link, id: 'l1', ticketId: 't1', jiraKey: 'PAY-1' },
    ])
    expect((await activity(teamId)).members.map(({ commits }) => commits)).toEqual([
      ['Commit 1', 'Commit 2', 'Commit 3', 'Commit 4'],
      ['Commit 8 PAY-1 PAY-2'],
      ['Commit 5'],
    ])
  })
})

describe('the daily brief', () => {
  // Sets up all that a model call needs: a gateway that answers by script, a connected provider,
  // its key and a selected model. Tests that need the brief without words first simply call this
  // later.
  const connectGateway = async (answer: (chat: ChatBody) => string) => {
    const gateway = await openTestGateway({ scripts: [answer] })
    upsertConnectionToDb({
      id: 'o',
      providerId: 'openrouter',
      displayName: 'OpenRouter',
      status: 'connected',
      quartzmillWorkspaceId: 'default',
    })
    storeSecret('o', 'apiKey', gateway.apiKey)
    saveWorkspacePreferencesToDb('default', { selectedModelId: 'demo/steady' })
    return gateway
  }

  test('holds the facts, and the words of a model when it answers', async () => {
    const teamId = storeTeam()
    storeTicket(1, [[4.5, 'doing']], { assignee: ada })
    storeTicket(2, [[0.5, 'todo', 'review']], { assignee: ada })
    storeCommit(1, 0.1)
    // Only the first was updated within the window, so the second stays out of the facts although
    // it is linked to the same ticket.
    upsertGitLabMergeRequests('g', [
      sampleMergeRequest(3, { updatedAt: daysAgo(0.5) }),
      sampleMergeRequest(4),
    ])
    upsertMrTicketLinks(
      [3, 4].map(iid => ({
        id: `l${iid}`,
        mergeRequestId: sampleMergeRequest(iid).id,
        ticketId: 'c:ticket:1',
        jiraKey: 'PAY-1',
        linkSource: 'branch' as const,
      })),
    )
    // Blockers count whole days: 4.5 days become "4d".
    const facts = {
      commitCount: 1,
      ticketKeys: ['PAY-2', 'PAY-1'],
      mergeRequests: [{ iid: 3, state: 'opened', title: 'Change 3' }],
      blockers: [
        'PAY-1 sitting in In Progress for 4d with no movement',
        'PAY-2 moved back to To Do from In Review',
      ],
    }
    // No model is connected yet, so the brief holds facts and no summary.
    expect((await generateTeamBrief(teamId, now)).members[0]).toEqual({
      memberId: 'm1',
      displayName: 'Ada',
      ...facts,
    })

    const asked: ChatBody[] = []
    await connectGateway(chat => {
      asked.push(chat)
      // The heading matches Ada in any case, the third line is beyond the two that are kept, and a
      // heading that names no member is ignored.
      return 'Here:\n### ADA\nFixed refunds.\nWaits for a review.\nMore.\n### Nobody\nRested.'
    })
    const brief = await generateTeamBrief(teamId, now)
    expect(brief.members[0]).toMatchObject({ ...facts, summary: 'Fixed refunds.\nWaits for a review.' })
    expect(brief.members[1]).not.toHaveProperty('summary')
    expect(getTeamBrief(teamId)).toEqual(brief)
    expect(asked[0]!.max_tokens).toBe(800)
    // The expected text breaks off after Bob's tickets, so nothing that follows them is checked
    // here.
    expect(asked[0]!.messages[1]!.content).toContain(
      [
        '### Ada',
        'Commits yesterday: 1',
        'Tickets touched: PAY-2, PAY-1',
        'Merge requests: !3 (opened)',
        `Blockers: ${facts.blockers.join('; ')}`,
        '',
        '### Bob',
        'Commits yesterday: 0',
        'Tickets touched: none',
      ].join('\n'),
    )
  })

  test('is kept without words when the model fails, for every team that has one', async () => {
    const teamId = storeTeam()
    await connectGateway(() => '')
    // Must come after the gateway is connected, since that stores the valid key which this one
    // replaces.
    storeSecret('o', 'apiKey', 'revoked')
    expect(await generateBriefsForWorkspaceTeams('default', now)).toBe(1)
    expect(getTeamBrief(teamId)?.members).toHaveLength(3)
    // Broken JSON in the stored row must read as no brief instead of throwing.
    getDb().exec(`UPDATE team_briefs SET briefs_json = '{'`)
    expect(getTeamBrief(teamId)).toBeUndefined()
  })

  // Two clocks are at work: `updatedAt` decides whether there is a blocker, from exactly 3 days
  // on, while the text counts from the last move, 16 days ago.
  test('three days in which nobody touched a ticket are a blocker, told with the days since its last move', () => {
    const blockers = (days: number) => {
      const ticket = storeTicket(1, [[16, 'doing']], { updatedAt: daysAgo(days) })
      return computeMemberBlockers({ tickets: [ticket], statusChanges: [] }, listLastMoves([ticket.id]), now)
    }
    expect(blockers(2.9)).toEqual([])
    expect(blockers(3)).toEqual(['PAY-1 sitting in In Progress for 16d with no movement'])
  })

  test('finds the words for each member, however the name is written', async () => {
    const teamId = storeTeam()
    // Double spaces, asterisks and a closing colon are all written differently in the model's
    // headings and must still lead to the right member.
    const names = ['Ada  Ek', 'Ops *night*', 'Guests:']
    setTeamMembers(
      teamId,
      names.map((displayName, sortOrder) => ({ id: displayName, displayName, sortOrder })),
    )
    await connectGateway(() => '### Ada Ek\nOne.\n### **Ops *night***\nTwo.\n### Guests\nThree.')
    const { members } = await generateTeamBrief(teamId, now)
    expect(members.map(({ summary }) => summary)).toEqual(['One.', 'Two.', 'Three.'])
  })

  // Text before the first heading is dropped, and of two sections for Bob the later one wins.
  // Blank lines and the dashed rule don't use up the two lines, while bullets and bold marks are
  // removed. Names come back in small letters, without the colon.
  test.each([
    ['Hello\n###  Ada \n\n a\n\n---\n### Bob\n#### x\ny\n### Bob\nz', { ada: 'a', bob: 'z' }],
    [
      '### **Ada:**\n\n- **Yesterday:** fixed PAY-1\n\n- Waits for !3\n\nMore',
      { ada: 'Yesterday: fixed PAY-1\nWaits for !3' },
    ],
  ])('reads the two lines below each heading of %j', (answer, summaries) => {
    expect(Object.fromEntries(parseBriefSummaries(answer))).toEqual(summaries)
  })
})
