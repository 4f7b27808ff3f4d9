/*
 * Runs the requests for team audio and avatars against a test store and a test speech service, and
 * checks what is spoken, stored and reused. Before each test a new team gets two members, whose
 * records the tests share through variables. Two names and three cues make five clips, which is
 * why the rendered and skipped counts of a full render add up to five.
 */
import { readdirSync, rmSync } from 'node:fs'
import { extname, join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../platform'
import { speechRequests } from '../../shared/standups/speech'
import { type TeamMember, teamRequests } from '../../shared/teams/teams'
import { openTestSpeech } from '../../test/speech/openTestSpeech'
import { ask } from '../shell/testing'
import { getDb } from '../store/database'
import { openTestStore } from '../store/testing/openTestStore'
import { deleteWorkspaceFromDb } from '../store/workspaces/deleteWorkspaceFromDb'
import { setActiveWorkspaceId } from '../store/workspaces/workspaceContext'

// Vitest moves this call above the imports, so the modules loaded there already get these
// functions. Both sides must use the same prefix, or text wouldn't come back as it went in.
vi.mock('../../platform/textProtection', () => ({
  canProtectText: () => true,
  protectText: (text: string) => Buffer.from(`protected ${text}`),
  unprotectText: (bytes: Buffer) => bytes.toString().slice('protected '.length),
}))

const { teamAssetGet, teamAudioRender, teamMemberAudioRender, teamMemberAvatarUpload } = teamRequests
let teamId: string
/**
 * Destructuring an empty array leaves both undefined until `beforeEach` fills them, hence the `!`
 * where the tests use them.
 */
let [ada, siobhan]: TeamMember[] = []

beforeEach(async () => {
  openTestStore()
  teamId = (await ask(teamRequests.teamCreate, { name: 'Payments' })).id
  const members = [
    { displayName: 'Ada', sortOrder: 0 },
    { displayName: 'Siobhán', pronunciation: 'Shi-vawn', sortOrder: 1 },
  ]
  ;[ada, siobhan] = await ask(teamRequests.teamMembersSet, { teamId, members })
})

const render = () => ask(teamAudioRender, { teamId })
const chooseVoice = (defaultVoiceId: string) =>
  ask(teamRequests.teamUpdate, { id: teamId, patch: { defaultVoiceId } })

test('names and cues are spoken once, and again only where the words, the voice or the file changed', async () => {
  const services = await openTestSpeech()
  const spoken = () =>
    services.asked(({ method }) => method === 'POST').map(({ body }) => JSON.parse(body.toString()).text)
  // The key is checked before the voice, so the two errors appear in this order as the setup is
  // completed step by step.
  await expect(render()).rejects.toThrow('Enable the explicit local ElevenLabs fallback and connect')
  await ask(speechRequests.elevenlabsConnect, { apiKey: services.apiKey })
  await expect(render()).rejects.toThrow('Choose a default ElevenLabs voice')
  await chooseVoice('voice-alba')

  // The clips that were made before the failure aren't made again.
  const detail = { status: 'quota_exceeded', message: 'You have 0 credits remaining.' }
  services.on(({ body }) => body.includes('Up next'), { status: 401, body: { detail } }, 1)
  await expect(render()).rejects.toThrow(detail.message)
  const { assets, ...counts } = await render()
  // The failed render had stored both names and the first cue. That leaves two clips to make: 'Up
  // next' and the closing cue.
  expect(counts).toEqual({ rendered: 2, skipped: 3 })
  // 'Up next' is there twice because the refused request counts too. Siobhán is spoken by her
  // pronunciation, Ada by her display name.
  expect(spoken()).toEqual(['Ada', 'Shi-vawn', 'Standup begins now', 'Up next', 'Up next', "That's a wrap"])
  // The record outlives its file. Reading the asset then fails, the team lists four of its five
  // clips, and the next render makes only the lost one.
  rmSync(assets[0]!.filePath)
  await expect(ask(teamAssetGet, { assetId: assets[0]!.id })).rejects.toThrow('ENOENT')
  expect((await ask(teamRequests.teamGet, { id: teamId })).assets).toHaveLength(4)
  expect(await render()).toMatchObject({ rendered: 1, skipped: 4 })
  // Stored clips match only the voice that spoke them, so a new voice means five new clips.
  await chooseVoice('voice-bruno')
  // The speech service is that of the team's own workspace, whichever is shown.
  setActiveWorkspaceId('another-client')
  expect(await render()).toMatchObject({ rendered: 5, skipped: 0 })
})

test('a name that was spoken again is heard as it was spoken last', async () => {
  const services = await openTestSpeech()
  await ask(speechRequests.elevenlabsConnect, { apiKey: services.apiKey })
  await chooseVoice('voice-alba')
  const speak = (force = false) =>
    ask(teamMemberAudioRender, { teamId, memberId: siobhan!.id, sourceText: ' Shiv-awn ', force })
  const first = await speak()
  expect(first.dataUrl).toMatch(/^data:audio\/mpeg;base64,\/\/uQ/)
  const second = await speak(true)
  // A forced clip gets a record of its own and the earlier one stays, which the fallback below
  // depends on.
  expect(second.asset.id).not.toBe(first.asset.id)
  expect(await speak()).toEqual(second)
  rmSync(second.asset.filePath)
  // The lookup passes over a clip whose file is gone, so the older one is found again and nothing
  // new is spoken.
  expect(await speak()).toEqual(first)
  await expect(ask(teamMemberAudioRender, { teamId, memberId: 'other', sourceText: 'Bob' })).rejects.toThrow(
    'Team member not found.',
  )
})

test('without the cloud, a standup still has the clips that were made before', async () => {
  const services = await openTestSpeech()
  await ask(speechRequests.elevenlabsConnect, { apiKey: services.apiKey })
  await chooseVoice('voice-alba')
  await render()
  vi.stubEnv('QUARTZMILL_FEATURE_LOCAL_ELEVENLABS_FALLBACK', '')
  // Choosing the cloud service doesn't call it yet. With five stored clips nothing needs speaking,
  // so the render succeeds; only the new voice below forces a call, which is refused.
  expect(await render()).toMatchObject({ rendered: 0, skipped: 5 })
  await chooseVoice('voice-bruno')
  await expect(render()).rejects.toThrow('elevenlabs is not enabled in this desktop rollout')
})

test("a member's picture is there as soon as it is uploaded", async () => {
  const upload = (bytes: number, memberId = ada!.id) => {
    const dataBase64 = Buffer.alloc(bytes).toString('base64')
    return ask(teamMemberAvatarUpload, { teamId, memberId, mimeType: 'image/jpeg', dataBase64 })
  }
  // The limit is inclusive: 10 * 1024 * 1024 = 10,485,760 bytes pass, and one more is refused
  // below.
  const { asset, dataUrl } = await upload(10 * 1024 * 1024)
  expect(extname(asset.filePath)).toBe('.jpg')
  expect(dataUrl.startsWith('data:image/jpeg;base64,AAAA')).toBe(true)
  const { members } = await ask(teamRequests.teamGet, { id: teamId })
  expect(members[0]?.avatarAssetId).toBe(asset.id)
  await expect(upload(10 * 1024 * 1024 + 1)).rejects.toThrow('between 1 byte and 10 MB')
  // One byte is an allowed size, so this can fail only because of the member.
  await expect(upload(1, 'other')).rejects.toThrow('Team member not found.')
})

test('a clip that comes after its workspace was deleted leaves no file behind', async () => {
  const services = await openTestSpeech()
  await ask(speechRequests.elevenlabsConnect, { apiKey: services.apiKey })
  await chooseVoice('voice-alba')
  const answer = services.hold(({ method }) => method === 'POST')
  // The rejection is caught at once, since it may come before the test awaits it, and is kept as a
  // string to be searched.
  const clips = render().catch(String)
  // Once the request has arrived, the render has read the team and is waiting for sound. Deleting
  // the workspace any earlier would test another path.
  await answer.arrived
  deleteWorkspaceFromDb(getDb(), 'default')
  answer.release()
  expect(await clips).toContain('Team not found.')
  // The folder is created only when a clip is being stored, so listing it also shows that the
  // render got that far. The file was written, its record was refused, and the file was removed
  // again.
  expect(readdirSync(join(dataFolder(), 'standup-assets'))).toEqual([])
})
