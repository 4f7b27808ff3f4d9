/*
 * Stands in for the back end of a standup: a team, what its members did, a brief, a live
 * transcript and silent audio clips. The activity is built first, and the brief, the clips and the
 * bridge's answers are derived from it, so members and counts agree. Times are fixed when the
 * module loads and do not move while the page is open. Nothing is stored: calls that save or start
 * something just return a suitable value.
 */
import type { QuartzMillBridge } from '../../shared/contract'
import type { TeamActivityResult, TeamBrief, TeamMemberActivity } from '../../shared/insights/teamActivity'
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import type { TeamAsset } from '../../shared/teams/teamAssets'
import type { Team, TeamMember } from '../../shared/teams/teams'
import type { LiveTranscriptSegment } from '../standups/runner/transcriptSegments'
import { samplePeople } from './samplePeople'
import { sampleCommits } from './sampleRepositories'
import { sampleTickets } from './sampleWork'

const HOUR = 3_600_000
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString()
const times = { createdAt: hoursAgo(900), updatedAt: hoursAgo(20) }

const team: Team = {
  ...times,
  id: 'payments',
  quartzmillWorkspaceId: 'northgate',
  name: 'Payments Core',
  gitlabProjectIds: ['ledger'],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: true,
  transcriptionProvider: 'deepgram',
  transcriptionModel: 'nova-3',
}

/**
 * Needs at least three entries, because a member gets up to three comments and each takes the
 * remark at its own position.
 */
const REMARKS = [
  'The ledger answers 409 for a refund that is booked already. I read it back now instead of posting it again.',
  'Finance wants the old rounding for invoices that are open. Can we keep both until the end of the quarter?',
  'Reproduced with a batch that ends on Good Friday.',
]

/**
 * Turns a person into a member with the tickets assigned to them, and derives changes, comments
 * and commits from those tickets. Without tickets all four lists are empty.
 */
function activityOf(person: (typeof samplePeople)[number], index: number): TeamMemberActivity {
  const { id, displayName } = person
  const member: TeamMember = { ...times, id, teamId: team.id, displayName, sortOrder: index }
  // The last member was away.
  const own = index === 4 ? [] : sampleTickets().filter(({ assignee }) => assignee?.id === id)
  // The position varies the amounts: index 0 gets up to 3 comments and 6 commits, index 2 up to 1
  // and 4. Special cases sit at fixed places: the first status change has no earlier status, the
  // second comment belongs to a ticket outside the member's own, and the second commit is linked
  // to none. The other commits name the member's first ticket, which exists because the length is
  // checked first.
  return {
    member,
    tickets: own,
    statusChanges: own.map(({ id, key, title, status }, at) => ({
      id: `moved-${id}`,
      ticketId: id,
      ticketKey: key,
      ticketTitle: title,
      fromStatusName: at === 0 ? undefined : status.id === 'doing' ? 'To Do' : 'In Progress',
      toStatusId: status.id,
      toStatusName: status.name,
      toStatusCategory: status.category,
      createdAt: hoursAgo(3 + at),
    })),
    comments: own.slice(0, 3 - (index % 3)).map(({ id, key, title }, at) => ({
      ticketId: at === 1 ? 'elsewhere' : id,
      ticketKey: key,
      ticketTitle: title,
      comment: {
        id: `comment-${id}`,
        author: samplePeople[(index + at) % samplePeople.length]!,
        body: { format: 'markdown', body: REMARKS[at]! },
        createdAt: hoursAgo(5 + at),
      },
    })),
    commits: own.length
      ? sampleCommits(6)
          .slice(index % 3)
          .map((commit, at) => ({ ...commit, linkedJiraKeys: at === 1 ? [] : [own[0]!.key] }))
      : [],
  }
}

/**
 * Five people are needed to reach index 4, the one without activity. The 24 hours match the
 * activity window of the team.
 */
export const sampleActivity: TeamActivityResult = {
  team,
  since: hoursAgo(24),
  members: samplePeople.slice(0, 5).map(activityOf),
}

/**
 * Only the first member has a blocker and only the first two have a summary, so the brief also
 * shows members with bare counts.
 */
export const sampleBrief: TeamBrief = {
  teamId: team.id,
  generatedAt: hoursAgo(6),
  members: sampleActivity.members.map(({ member, commits, tickets }, index) => ({
    memberId: member.id,
    displayName: member.displayName,
    commitCount: commits.length,
    ticketKeys: tickets.map(({ key }) => key),
    mergeRequests: [],
    blockers: index === 0 ? ['PAY-1480 has been In Progress for 4 days without an update.'] : [],
    summary:
      index < 2
        ? 'Refunds are no longer posted twice after a 409; the fix is in review. Next: settlement reports that end on a bank holiday.'
        : undefined,
  })),
}

/**
 * Blank segments for the first three people. The transcript below overrides just the fields that
 * set each one apart.
 */
const [ines, tomasz, priya] = samplePeople.map(
  ({ displayName }): LiveTranscriptSegment => ({
    key: displayName,
    kind: 'participant',
    displayName,
    startedAt: hoursAgo(0),
    takes: [],
    partial: '',
    active: false,
  }),
)

/**
 * Three states side by side: saved, failed with an error, and still speaking with a partial
 * sentence after a finished take.
 */
export const sampleTranscript: LiveTranscriptSegment[] = [
  {
    ...ines!,
    takes: ['The refund fix is in review.', 'And I need somebody from finance for the holidays.'],
    savedAt: hoursAgo(0),
  },
  { ...tomasz!, error: 'Deepgram has no credits left.' },
  { ...priya!, takes: ['I show merchants which check failed.'], partial: 'Tomorrow I', active: true },
]

/** A silent clip that is as long as the words would take. */
const clip = (seconds: number) =>
  `data:audio/wav;base64,${pcmChunksToWav([new Uint8Array(seconds * 32_000)]).toBase64()}`

const assetOf = (fields: Pick<TeamAsset, 'id' | 'kind'> & Partial<TeamAsset>): TeamAsset => ({
  teamId: team.id,
  filePath: '',
  mimeType: 'audio/wav',
  createdAt: times.createdAt,
  ...fields,
})
/**
 * The id is what getTeamAssetData looks up, so cue keys and member ids must not collide. There are
 * three cues and one name clip for each of the five members.
 */
const assets = [
  ...['standup_begins', 'up_next', 'standup_complete'].map(cueKey =>
    assetOf({ id: cueKey, kind: 'cue_audio', cueKey }),
  ),
  ...sampleActivity.members.map(({ member: { id } }) => assetOf({ id, kind: 'name_audio', memberId: id })),
]

const run = {
  ...times,
  id: 'run',
  teamId: team.id,
  runDate: '2027-03-08',
  startedAt: hoursAgo(0),
  attendance: [],
}

/** What a standup asks the back end. There is no recording to write down, since nothing listens here. */
export const standupBridge: Partial<QuartzMillBridge> = {
  // Every workspace gets this same bridge. The arrow function delays the reference until the
  // constant has been assigned.
  inWorkspace: () => standupBridge as QuartzMillBridge,
  getTeam: async () => ({ team, members: sampleActivity.members.map(({ member }) => member), assets }),
  // The opening cue lasts longer than the others: 1.5 gives 48,000 zero bytes, 0.9 gives 28,800.
  getTeamAssetData: async id => ({
    asset: assets.find(asset => asset.id === id)!,
    dataUrl: clip(id === 'standup_begins' ? 1.5 : 0.9),
  }),
  getTeamActivity: async () => sampleActivity,
  // The caller's team and attendance replace those of the sample run, so the page sees who it
  // marked as present.
  createStandupRun: async ({ teamId, attendance }) => ({ ...run, teamId, attendance }),
  completeStandupRun: async () => run,
  synthesizeStandupNotes: async () => null,
  startTranscription: async () => 'session',
  sendTranscriptionChunk: async () => {},
  stopTranscription: async () => ({ text: 'Refunds are in review. I look at the settlement report today.' }),
  // No delta is ever sent; the returned function only satisfies callers that unsubscribe.
  onTranscriptionDelta: () => () => {},
  saveTranscriptSegment: async segment => ({ ...segment, id: segment.kind, createdAt: hoursAgo(0) }),
  // Gives the first member's comments, whichever ticket is asked for.
  listJiraComments: async () => sampleActivity.members[0]!.comments.map(({ comment }) => comment),
}
