/*
 * Follows a standup meeting through the requests that the page would make: a run is begun,
 * segments of text and sound are saved to it, and notes are written from them. Each test starts
 * with a new store and a new team, and the helpers begin a run and save segments with defaults.
 * Results are checked through the requests and, for recordings, in the folder on disk as well.
 * Notes are requested from a test gateway, whose answers and accepted key the tests set.
 */
import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openrouterRequests } from '../../shared/assistant/openrouter'
import { standupRunRequests } from '../../shared/standups/standupRuns'
import { transcriptionRequests } from '../../shared/standups/transcription'
import type { TranscriptSegmentSaveInput } from '../../shared/standups/transcripts'
import { teamRequests } from '../../shared/teams/teams'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { ask } from '../shell/testing'
import { getDb } from '../store/database'
import { nextTurn } from '../store/nextTurn'
import { openTestStore } from '../store/testing/openTestStore'
import { saveWorkspacePreferencesToDb } from '../store/workspaces/preferences'
import { setActiveWorkspaceId } from '../store/workspaces/workspaceContext'
import { createWorkspaceInDb } from '../store/workspaces/workspaces'

// Replaces the system's encryption with a prefix that can be taken off again, so a saved API key
// can be read back without a keychain.
vi.mock('../../platform/textProtection', () => ({
  canProtectText: () => true,
  protectText: (text: string) => Buffer.from(`protected ${text}`),
  unprotectText: (bytes: Buffer) => bytes.toString().slice('protected '.length),
}))

const { standupRunCreate, standupRunComplete, standupRunsList } = standupRunRequests
const {
  standupNotesGet,
  standupNotesSynthesize,
  transcriptAudioGet,
  transcriptRecordingsClear,
  transcriptRecordingsStats,
  transcriptSegmentSave,
  transcriptsForRunList,
} = transcriptionRequests

const ada = { memberId: 'ada', displayName: 'Ada', present: true, sortOrder: 0 }
let teamId: string

beforeEach(async () => {
  openTestStore()
  teamId = (await ask(teamRequests.teamCreate, { name: 'Payments' })).id
})

const beginRun = async () => (await ask(standupRunCreate, { teamId, attendance: [ada] })).id
/**
 * What a test passes comes last and wins over the defaults, so a segment is an empty text of a
 * participant unless it says otherwise.
 */
const save = (standupRunId: string, segment: Partial<TranscriptSegmentSaveInput>) =>
  ask(transcriptSegmentSave, { standupRunId, kind: 'participant', text: '', ...segment })

test('a meeting is in progress until it is completed', async () => {
  const run = await ask(standupRunCreate, { teamId, attendance: [ada] })
  expect(run).not.toHaveProperty('completedAt')
  expect(await ask(standupRunsList, { teamId })).toEqual([run])
  const absent = [{ ...ada, present: false }]
  // Completing without an attendance keeps the one from the beginning. Completing once more with
  // an attendance replaces it.
  expect(await ask(standupRunComplete, { id: run.id })).toMatchObject({ attendance: [ada] })
  const ended = await ask(standupRunComplete, { id: run.id, attendance: absent })
  expect(ended).toMatchObject({ attendance: absent, completedAt: ended.updatedAt })
  await expect(ask(standupRunComplete, { id: 'gone' })).rejects.toThrow('Standup run not found.')

  // The entry for bob lacks most of its fields. It is left out when the run is read, and the valid
  // entry beside it survives.
  getDb().exec(`UPDATE standup_runs SET attendance_json = '[{"memberId":"bob"},${JSON.stringify(ada)}]'`)
  expect(await ask(standupRunsList, { teamId })).toMatchObject([{ attendance: [ada] }])
  await ask(teamRequests.teamDelete, { id: teamId })
  await expect(beginRun()).rejects.toThrow('Team not found.')
})

test("a meeting belongs to the day on the team's own calendar", async () => {
  // Registered before anything is changed, so the clock and the time zone are restored even if the
  // test fails.
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllEnvs()
  })
  // Only Date is faked. Timers keep running, so asynchronous work in the requests can't get stuck.
  vi.useFakeTimers({ now: new Date('2025-03-01T23:30:00Z'), toFake: ['Date'] })
  // At 23:30 UTC it is already 12:30 on the next day in Auckland, 13 hours ahead, but 18:30 on the
  // same day in Lima, 5 hours behind. Only the date of the run depends on the zone; its start
  // stays in UTC.
  for (const [zone, runDate] of [
    ['Pacific/Auckland', '2025-03-02'],
    ['America/Lima', '2025-03-01'],
  ]) {
    vi.stubEnv('TZ', zone)
    const run = await ask(standupRunCreate, { teamId, attendance: [] })
    expect(run).toMatchObject({ runDate, startedAt: '2025-03-01T23:30:00.000Z' })
  }
})

test('what somebody says grows in one segment, and keeps its sound', async () => {
  const run = await beginRun()
  const audioBase64 = Buffer.from('sound').toString('base64')
  const first = await save(run, { participantMemberId: 'ada', text: 'I', displayName: 'Ada', audioBase64 })
  await save(run, { kind: 'parking_lot', text: 'Refunds' })
  await save(run, { participantMemberId: 'bob', audioBase64, audioMimeType: 'audio/wav' })
  // The same participant in the same run, so the first segment is updated. No sound is passed this
  // time, and the one saved before must stay.
  const last = await save(run, { participantMemberId: 'ada', text: 'I tested' })
  // The id and the recording are those of the first save. The name is gone because the second save
  // had none.
  expect(last).toEqual({ ...first, displayName: undefined, text: 'I tested' })
  await save(run, { kind: 'parking_lot', text: 'Refunds first' })
  const segments = await ask(transcriptsForRunList, { standupRunId: run })
  // Five saves have made three segments, in the order in which they were begun: Ada's, the parking
  // lot and Bob's, which has sound but no text.
  expect(segments.map(({ text }) => text)).toEqual(['I tested', 'Refunds first', ''])

  const sounds = await Promise.all(segments.map(({ id }) => ask(transcriptAudioGet, { id })))
  // A recording that was saved without a type is taken for audio/webm.
  expect(sounds).toEqual([
    { dataUrl: `data:audio/webm;base64,${audioBase64}` },
    {},
    { dataUrl: `data:audio/wav;base64,${audioBase64}` },
  ])
  // Two recordings of "sound", five bytes each.
  expect(await ask(transcriptRecordingsStats)).toEqual({ count: 2, bytes: 10 })

  // A new recording takes the place of Ada's earlier one. Clearing therefore counts two and not
  // three, and the empty folder shows that no replaced file was left lying.
  await save(run, { participantMemberId: 'ada', audioBase64 })
  expect(await ask(transcriptRecordingsClear)).toBe(2)
  expect(readdirSync(dirname(first.audioFilePath!))).toEqual([])
})

test('what was written down late stands where it was said', async () => {
  const run = await beginRun()
  // The later one is saved first, so the order of saving would give the wrong result. Different
  // participants keep the two texts in separate segments.
  for (const [text, startedAt] of [
    ['second', '2025-01-01T09:02:00.000Z'],
    ['first', '2025-01-01T09:01:00.000Z'],
  ])
    await save(run, { participantMemberId: text, text, startedAt })
  const segments = await ask(transcriptsForRunList, { standupRunId: run })
  expect(segments.map(({ text }) => text)).toEqual(['first', 'second'])
})

test('a recording that can not be deleted is not forgotten', async () => {
  const run = await beginRun()
  const audioBase64 = Buffer.from('sound').toString('base64')
  const stuck = await save(run, { participantMemberId: 'ada', text: 'tested', audioBase64 })
  const gone = await save(run, { participantMemberId: 'bob', audioBase64 })
  // A folder that stands in place of the recording can't be deleted as a file.
  rmSync(stuck.audioFilePath!)
  mkdirSync(stuck.audioFilePath!)
  // Counts only what was really deleted. The segment whose recording is stuck keeps its path, so
  // that a later clearing can find it again.
  expect(await ask(transcriptRecordingsClear)).toBe(1)
  expect(existsSync(gone.audioFilePath!)).toBe(false)
  const segments = await ask(transcriptsForRunList, { standupRunId: run })
  expect(segments).toEqual([stuck, { ...gone, audioFilePath: undefined }])

  // Now nothing is left at the path that the segment still names. Reading gives no sound instead
  // of failing, and clearing counts it as done and forgets the path.
  rmSync(stuck.audioFilePath!, { recursive: true })
  expect(await ask(transcriptAudioGet, { id: stuck.id })).toEqual({})
  expect(await ask(transcriptRecordingsClear)).toBe(1)
  expect(await ask(transcriptRecordingsStats)).toEqual({ count: 0, bytes: 0 })
})

test('what is recorded while earlier recordings are cleared keeps its sound', async () => {
  const run = await beginRun()
  const audioBase64 = Buffer.from('sound').toString('base64')
  const saveAs = (participantMemberId: string) => save(run, { participantMemberId, audioBase64 })
  await saveAs('first')
  let isOver = false
  // Deliberately not awaited, so that recordings can be saved while it runs. The flag is set on
  // failure too, or the loop below would never end.
  const clearing = ask(transcriptRecordingsClear).finally(() => {
    isOver = true
  })
  for (let number = 0; !isOver; number += 1) {
    await saveAs(`during ${number}`)
    // Gives the clearing a turn between two saves, so that the two really interleave.
    await nextTurn()
  }
  await clearing
  const segments = await ask(transcriptsForRunList, { standupRunId: run })
  // A segment without a path was cleared properly. Lost is one that names a file which is no
  // longer there.
  const lost = segments.filter(({ audioFilePath }) => audioFilePath && !existsSync(audioFilePath))
  expect(lost).toEqual([])
})

test('a recording whose meeting went with its workspace leaves no file behind', async () => {
  const sound = { participantMemberId: 'ada', audioBase64: Buffer.from('sound').toString('base64') }
  const { audioFilePath } = await save(await beginRun(), sound)
  // The run doesn't exist, so the save fails. Only the file of the first recording may be in the
  // folder afterwards.
  await expect(save('gone', sound)).rejects.toThrow('Standup run not found.')
  expect(readdirSync(dirname(audioFilePath!))).toEqual([basename(audioFilePath!)])
})

test('notes are written from what was said, and replaced by better ones only', async () => {
  const gateway = await openTestGateway()
  const runId = await beginRun()
  const synthesize = () => ask(standupNotesSynthesize, { runId })
  const chats = () => gateway.asked('POST /chat/completions')
  const { participantMemberId, displayName } = { participantMemberId: 'ada', displayName: 'Ada' }
  // A blank text counts as nothing said. There is nothing to write notes from, so the answer is
  // null even though no model is connected yet.
  await save(runId, { participantMemberId, displayName, text: ' ' })
  expect(await synthesize()).toBeNull()
  await save(runId, { participantMemberId: 'bob', text: ' tested refunds ' })
  await save(runId, { kind: 'parking_lot', text: 'Who releases?' })

  const notReady = 'Connect OpenRouter and choose a model to generate standup notes.'
  await expect(synthesize()).rejects.toThrow(notReady)
  await ask(openrouterRequests.openrouterConnect, { apiKey: gateway.apiKey })
  // A key alone isn't enough, a model must be chosen too. Neither attempt may reach the gateway,
  // as the empty list of chats shows.
  await expect(synthesize()).rejects.toThrow(notReady)
  saveWorkspacePreferencesToDb('default', { selectedModelId: 'demo/steady' })
  expect(chats()).toEqual([])

  gateway.scripts = [() => ' ## Ada\nNo update captured.\n']
  // Holds the answer back so that the notes are asked for while they are still being written. That
  // request must wait and return the new notes, not the earlier state without any.
  const answer = gateway.hold('POST /chat/completions')
  const written = synthesize()
  await answer.arrived
  const read = ask(standupNotesGet, { runId })
  answer.release()
  const notes = await written
  expect(await read).toEqual(notes)
  expect(notes).toMatchObject({ text: '## Ada\nNo update captured.', model: 'demo/steady' })
  // Ada's blank text becomes "(no speech captured)", Bob has no display name and is called
  // "Participant", and his text is trimmed.
  expect(chats()[0]?.body).toMatchObject({
    max_tokens: 1300,
    messages: [
      { role: 'system' },
      {
        role: 'user',
        content:
          '### Ada\n(no speech captured)\n\n### Participant\ntested refunds\n\n### Parking lot\nWho releases?',
      },
    ],
  })
  // A blank answer is an error, and the notes that are already there stay as they were.
  gateway.scripts = [() => ' ']
  await expect(synthesize()).rejects.toThrow('OpenRouter returned empty standup notes.')
  expect(await ask(standupNotesGet, { runId })).toEqual(notes)
  gateway.scripts = [() => 'Better']
  // The same id: better notes replace the earlier ones and don't stand beside them.
  expect(await synthesize()).toMatchObject({ id: notes?.id, text: 'Better' })
  // Three segments were saved above. The fourth is the notes, which are kept among the segments,
  // and only once although they were written twice.
  expect(await ask(transcriptsForRunList, { standupRunId: runId })).toHaveLength(4)
})

test('what was said leaves under the key of the client whose meeting it was', async () => {
  const gateway = await openTestGateway({ scripts: [() => 'Notes'] })
  const connect = (apiKey: string) => ask(openrouterRequests.openrouterConnect, { apiKey })
  await connect(gateway.apiKey)
  saveWorkspacePreferencesToDb('default', { selectedModelId: 'demo/steady' })
  const runId = await beginRun()
  await save(runId, { text: 'tested refunds' })

  const ownKey = gateway.apiKey
  // The gateway accepts one key at a time, so its key is changed while the second workspace
  // connects and changed back afterwards.
  gateway.apiKey = 'key-of-another-client'
  setActiveWorkspaceId(createWorkspaceInDb(getDb(), 'Another client').id)
  await connect(gateway.apiKey)
  gateway.apiKey = ownKey
  // The second workspace is still the active one, and its key would now be refused. The notes can
  // only be written with the key of the workspace that the run belongs to.
  expect(await ask(standupNotesSynthesize, { runId })).toMatchObject({ text: 'Notes' })
})
