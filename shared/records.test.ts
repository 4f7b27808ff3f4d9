/*
 * Checks the input schemas of teams, Jira, stand-ups, sync, workspaces and Confluence against
 * records as the page sends them. One table shows what a record becomes, with its trimming and
 * defaults, and the other shows the message that a bad one is refused with. The last test covers
 * records that `send` builds from little or nothing, and a reply with a gap.
 */
import { expect, test } from 'vitest'
import { confluenceRequests } from './confluence/confluence'
import { jiraRequests } from './jira/jira'
import { standupRunRequests } from './standups/standupRuns'
import { syncRequests } from './sync/sync'
import { teamRequests } from './teams/teams'
import { workspaceRequests } from './workspaces/workspaces'

const { teamCreate, teamUpdate, teamMemberUpdate, teamMembersSet } = teamRequests
const { jiraUpdateTicket, jiraRankTicket, jiraSync } = jiraRequests
const { preferencesSetAgentSettings, workspacesCreate, workspacesUpdate } = workspaceRequests
const labels = (...labels: string[]) => ({ ticketId: 't', patch: { labels } })

// toStrictEqual tells a key that is undefined from one that is absent.
test.each([
  {
    entry: teamUpdate,
    sent: { id: 't', patch: { name: ' Core ' } },
    taken: { id: 't', patch: { name: 'Core' } },
  },
  { entry: teamUpdate, sent: { id: 't', patch: { jiraProjectId: null } } },
  { entry: teamMemberUpdate, sent: { id: 'm', patch: { voiceId: 'v' } } },
  {
    entry: teamCreate,
    sent: { name: 'Core' },
    taken: {
      name: 'Core',
      gitlabProjectIds: [],
      activityWindowHours: 24,
      audioEnabled: true,
      transcriptionEnabled: false,
    },
  },
  {
    entry: teamMembersSet,
    sent: { teamId: 't', members: [{ displayName: 'Ada' }] },
    taken: { teamId: 't', members: [{ displayName: 'Ada', sortOrder: 0 }] },
  },
  { entry: preferencesSetAgentSettings, sent: { selectedModelId: undefined, myJiraUserId: '' } },
  { entry: workspacesUpdate, sent: { workspaceId: 'w', icon: null } },
  { entry: jiraUpdateTicket, sent: { ticketId: 't', patch: { assigneeId: null } } },
  { entry: jiraUpdateTicket, sent: labels(' api '), taken: labels('api') },
  { entry: jiraSync, sent: undefined, taken: {} },
  { entry: confluenceRequests.confluenceRefreshDocs, sent: undefined, taken: {} },
])('$entry.channel takes $sent', ({ entry, sent, taken = sent }) => {
  // Without `taken` the record must come back as it was sent. That matters for null, which has to
  // arrive as null and not vanish from the patch, and for `selectedModelId`, whose key must remain
  // although its value is undefined.
  expect(entry.input.parse(sent)).toStrictEqual(taken)
})

// A key that holds undefined does not count as a change, so a patch with only `title: undefined`
// is refused like an empty one. A label of one blank is trimmed first and then fails for having no
// character left. The 41 rockets are 82 UTF-16 units, which is over 80, although they are only 41
// code points: a limit counted in code points would let them through.
test.each([
  {
    entry: teamUpdate,
    sent: { id: 't', patch: { colour: 'red' } },
    error: 'At least one team field is required.',
  },
  { entry: teamMemberUpdate, sent: { id: 'm', patch: {} }, error: 'At least one member field is required.' },
  {
    entry: jiraUpdateTicket,
    sent: { ticketId: 't', patch: { title: undefined } },
    error: 'At least one supported field is required.',
  },
  {
    entry: jiraRankTicket,
    sent: { ticketId: 't' },
    error: 'A neighboring ticket is required to reorder the Jira backlog.',
  },
  {
    entry: standupRunRequests.standupRunCreate,
    sent: { teamId: 't', runDate: '2026-3-1', attendance: [] },
    error: 'runDate must be an ISO date (YYYY-MM-DD)',
  },
  { entry: jiraUpdateTicket, sent: labels('two words'), error: 'no blanks' },
  { entry: jiraUpdateTicket, sent: labels(' '), error: '>=1 character' },
  { entry: workspacesCreate, sent: { name: '  ' }, error: '>=1 character' },
  { entry: workspacesCreate, sent: { name: '🚀'.repeat(41) }, error: '<=80 character' },
  { entry: preferencesSetAgentSettings, sent: { jiraAutoSyncIntervalSeconds: 86_401 }, error: '<=86400' },
  { entry: syncRequests.syncRunsList, sent: { limit: 201 }, error: '<=200' },
])('$entry.channel refuses $sent', ({ entry, sent, error }) => {
  // The message is matched in part and only for the first issue, so a schema that reports several
  // must put the expected one first.
  expect(entry.input.safeParse(sent).error?.issues[0]?.message).toContain(error)
})

test('the page may leave out what a channel does not need', () => {
  // Zero does not travel as a value: the record comes out without any key, not with one that is
  // undefined.
  expect(syncRequests.syncRunsList.send(0)).toStrictEqual({})
  expect(syncRequests.syncNow.send()).toStrictEqual({})
  // An answer that does not say whether the team was deleted counts as false, so the page gets a
  // boolean either way.
  expect(teamRequests.teamDelete.reply.parse({})).toStrictEqual({ deleted: false })
})
