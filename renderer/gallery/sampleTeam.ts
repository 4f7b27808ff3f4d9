/*
 * Builds a team of any size, its standup runs and a transcript, and serves them through
 * teamBridge. The member count travels inside the team id: sampleTeam writes it there and runOf
 * reads it back, so a run lists the same members as its team. Dates are relative to the present.
 * Calls that go through pause() answer late, and three methods reject with a fixed error in place
 * of a result.
 */
import type { QuartzMillBridge } from '../../shared/contract'
import { DAY_MS } from '../../shared/dayMs'
import type { Project } from '../../shared/jira/jiraProjects'
import type { StandupRun } from '../../shared/standups/standupRuns'
import type { StandupTranscript } from '../../shared/standups/transcripts'
import type { TeamDetail } from '../../shared/teams/teams'
import { samplePeople } from './samplePeople'
import { sampleActivity, sampleBrief } from './sampleStandup'
import { pause } from './sampleWork'

/**
 * Returns a Date and not a string, because runOf still has to set the hour on it.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS)

export const sampleSpace: Project = {
  id: 'pay',
  source: { providerId: 'jira', externalId: '1', url: '' },
  providerId: 'jira',
  key: 'PAY',
  name: 'Payments Core',
  selected: true,
}

/**
 * One very long and one single-letter name. They come after the sample people, so they show up
 * only in teams larger than that list.
 */
const LONG_NAMES = ['Oluwaseun Adebayo-Whitcombe Featherstonehaugh III', 'Q']

/**
 * The id carries the count, as in 'team-5', and runOf parses it. A change to this format has to be
 * made in both places.
 */
export function sampleTeam(memberCount: number): TeamDetail {
  // The activity must have at least one member, whose other fields serve as the pattern for the
  // whole team. The default does not help with an empty list: it would be undefined too, and
  // taking member from it would throw.
  const [{ member } = sampleActivity.members[0]!] = sampleActivity.members
  const names = [...samplePeople.map(({ displayName }) => displayName), ...LONG_NAMES]
  return {
    team: { ...sampleActivity.team, id: `team-${memberCount}`, jiraProjectId: sampleSpace.id },
    members: Array.from({ length: memberCount }, (_, sortOrder) => {
      // Names start over when the team outgrows the list, so two members can share a name. Their
      // ids come from the position and stay distinct.
      const displayName = names[sortOrder % names.length]!
      return { ...member, id: `member-${sortOrder}`, jiraUserId: `user-${sortOrder}`, displayName, sortOrder }
    }),
    assets: [],
  }
}

function runOf(teamId: string, day: number): StandupRun {
  // 'team-5' gives 5, and so the same five member ids that sampleTeam(5) handed out. An id without
  // a number gives NaN, which makes an empty member list and a run without attendance.
  const { members } = sampleTeam(Number(teamId.replace('team-', '')))
  // setHours works in local time and returns milliseconds, not a Date, which is why the result is
  // wrapped once more.
  const startedAt = new Date(daysAgo(day).setHours(9, 15)).toISOString()
  // The run of day 3 has no completion time, so the history holds one unfinished standup. The
  // absent place moves up by one each day: on day 1 the member at sortOrder 5 is missing, as (1 +
  // 5) % 6 is 0, and on day 2 the one at 4.
  return {
    id: `run-${day}`,
    teamId,
    runDate: startedAt.slice(0, 10),
    startedAt,
    completedAt: day === 3 ? undefined : startedAt,
    attendance: members.map(({ id, displayName }, sortOrder) => ({
      memberId: id,
      displayName,
      present: (day + sortOrder) % 6 > 0,
      sortOrder,
    })),
    createdAt: startedAt,
    updatedAt: startedAt,
  }
}

const WORDS = [
  'The refund webhook no longer credits twice. The fix is in review, and I read the ledger back before posting.',
  'Settlement reports end on Good Friday now. I look at the fee calculator today, and need the rounding table.',
  'We keep the old rounding until the end of the quarter. Mette asks Finance.',
]

/**
 * The third text is a parking lot entry without a speaker, and only the first has a recording.
 * Each segment is dated a thousandth of a day after the one before, about 86 seconds, which keeps
 * them in order.
 */
const segments = WORDS.map(
  (text, index): StandupTranscript => ({
    id: `segment-${index}`,
    standupRunId: 'run',
    kind: index === 2 ? 'parking_lot' : 'participant',
    displayName: index === 2 ? undefined : samplePeople[index]!.displayName,
    text,
    audioFilePath: index === 0 ? 'recording' : undefined,
    createdAt: daysAgo(1 - index / 1000).toISOString(),
  }),
)

const NOTES = `## Payments Core, Monday

**Ines Carvalho**
- PAY-1482: the refund webhook no longer credits twice. In review.

**Tomasz Wrona**
- Settlement reports end on a bank holiday.
- Blocked: waits for the rounding table from Finance.

## Decisions
1. The old rounding stays until the end of the quarter.`

/** What the screen of a team asks the back end beyond what its standups ask. */
export const teamBridge: Partial<QuartzMillBridge> = {
  // A team without members has no history. Others get fourteen runs, newest first, from yesterday
  // back to fourteen days ago.
  listStandupRuns: async teamId =>
    teamId === 'team-0' ? [] : Array.from({ length: 14 }, (_, day) => runOf(teamId, day + 1)),
  getTeamBrief: async () => sampleBrief,
  generateTeamBrief: () => pause().then(() => sampleBrief),
  renderTeamAudio: async () => {
    throw new Error('The voice "Rachel" is no longer available.')
  },
  // The notes borrow the first segment's id, run and date; only the kind and the text are
  // replaced.
  getStandupNotes: async () => ({ ...segments[0]!, kind: 'summary', text: NOTES }),
  synthesizeStandupNotes: () => pause().then(() => ({ ...segments[0]!, kind: 'summary', text: NOTES })),
  listTranscriptsForRun: async () => segments,
  getTranscriptAudio: async () => ({}),
  getMediaPermissions: async () => ({ screen: 'denied', microphone: 'granted' }),
  getTranscriptRecordingsStats: async () => ({ count: 3, bytes: 7_340_000 }),
  // The rejection comes after the pause, so the caller goes through its waiting state before it
  // has an error to show.
  generateElevenLabsSpeech: () => pause().then(() => Promise.reject(new Error('The quota is used up.'))),
  syncElevenLabsVoices: () => pause().then(() => ({ voices: [], count: 0 })),
  getManagedServiceCapabilities: () => Promise.reject(new Error('Sign in first.')),
  // The last voice comes without a category and a preview, so both cases of these optional fields
  // occur.
  listElevenLabsVoices: async () =>
    ['Rachel', 'Antoni', 'Dorothy'].map((name, index) => ({
      id: name,
      name,
      category: index < 2 ? 'premade' : undefined,
      previewUrl: index < 2 ? `https://voices.example/${name}.mp3` : undefined,
    })),
  listTranscriptionModels: async () => [{ id: 'nova-3', name: 'Nova 3' }],
}
