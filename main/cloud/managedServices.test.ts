/*
 * Runs speech and transcription through a test cloud and local speech services, from the request
 * down to what the cloud was asked. In each test the local workspace is bound by its cloud id to
 * one that the cloud knows under another local id, so the calls succeed only if that other id is
 * looked up and sent. The tests also cover the switches for each provider, the choice of a live
 * model, and audio spoken while the cloud can't be reached.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { cloudRequests } from '../../shared/cloud/cloudAccount'
import { speechRequests } from '../../shared/standups/speech'
import { startSpeechServices } from '../../test/speech/startSpeechServices'
import { speakTones } from '../../test/speech/tones'
import { ask } from '../shell/testing'
import {
  pushTranscriptionChunk,
  startTranscriptionSession,
  stopTranscriptionSession,
  transcribeClip,
} from '../standups/transcription'
import { getDb } from '../store/database'
import { openTestStore } from '../store/testing/openTestStore'
import { signInToTestCloud } from './testing'

beforeEach(() => void openTestStore())

const clip = { audio: Buffer.from('webm'), mimeType: 'audio/webm', durationMs: 1200 }

test('speech comes through the account, for a workspace that another computer put there as well', async () => {
  const speech = await startSpeechServices()
  const cloud = await signInToTestCloud({ speech })
  vi.stubEnv('QUARTZMILL_DEEPGRAM_URL', speech.url)
  for (const name of ['ELEVENLABS', 'DEEPGRAM']) vi.stubEnv(`QUARTZMILL_FEATURE_MANAGED_${name}`, 'true')
  vi.stubEnv('QUARTZMILL_FEATURE_MANAGED_ASSEMBLYAI', 'TRUE')
  // Asked before the binding is made, when the cloud has no workspace that matches the local one.
  await expect(ask(cloudRequests.managedServicesCapabilities)).rejects.toThrow("isn't in QuartzMill Cloud")
  const bound = cloud.setup.addWorkspace('of-another-computer', 'Ferries')
  // The local ids differ on purpose, so the stored cloud id is the one link between the two sides.
  getDb().prepare('UPDATE quartzmill_workspaces SET cloud_workspace_id = ?').run(bound)

  const { capabilities } = await ask(cloudRequests.managedServicesCapabilities)
  // AssemblyAI's switch was set to TRUE in capitals, which doesn't count as on. Its entry stays in
  // the list but is marked unavailable.
  expect(capabilities.map(({ providerId, available, reason }) => [providerId, available, reason])).toEqual([
    ['elevenlabs', true, undefined],
    ['deepgram', true, undefined],
    ['assemblyai', false, 'desktop_rollout_disabled'],
  ])
  const [voice] = await ask(speechRequests.elevenlabsListVoices)
  const speak = (text: string) => ask(speechRequests.elevenlabsTextToSpeech, { text, voiceId: voice!.id })
  const spoken = await speak('Next: Ada.')
  expect(spoken).toMatchObject({ mimeType: 'audio/mpeg', outputFormat: 'mp3_44100_128' })
  // Different text has to give different audio, which a fixed or wrongly reused reply would not.
  expect((await speak('Next: Maximiliane.')).audioBase64).not.toBe(spoken.audioBase64)
  // An empty reply holds no speech, and has to end in an error and not in a silent result.
  cloud.on(/elevenlabs\/speech/, { body: '' }, 1)
  await expect(speak('Next.')).rejects.toThrow('invalid speech audio')

  expect(await transcribeClip({ provider: 'deepgram' }, clip)).toEqual({ text: '' })
  const session = await startTranscriptionSession({ provider: 'deepgram' }, () => {})
  await stopTranscriptionSession(session)
  // Polled, since the usage report may reach the cloud after the stop has returned.
  await expect.poll(() => cloud.asked(/complete/)).toHaveLength(1)
  // The count before and after shows that a provider switched off is refused on the desktop,
  // before any request goes out.
  const asked = cloud.requests.length
  await expect(transcribeClip({ provider: 'assemblyai' }, clip)).rejects.toThrow(
    'QuartzMill-managed assemblyai is not enabled in this desktop rollout.',
  )
  expect(cloud.requests).toHaveLength(asked)
  await speech.stop()
})

test('a live session is asked for with a model that listens live', async () => {
  const speech = await startSpeechServices()
  const cloud = await signInToTestCloud({ speech })
  vi.stubEnv('QUARTZMILL_ASSEMBLYAI_STREAMING_URL', speech.url)
  vi.stubEnv('QUARTZMILL_FEATURE_MANAGED_ASSEMBLYAI', 'true')
  const bound = cloud.setup.addWorkspace('of-another-computer', 'Ferries')
  getDb().prepare('UPDATE quartzmill_workspaces SET cloud_workspace_id = ?').run(bound)

  // The configured universal-2 must not reach the cloud for a live session; universal-3-5-pro is
  // expected in its place.
  const config = { provider: 'assemblyai', model: 'universal-2' } as const
  await stopTranscriptionSession(await startTranscriptionSession(config, () => {}))
  const [asked] = cloud.asked(/assemblyai\/sessions/)
  expect(JSON.parse(String(asked?.body))).toMatchObject({ model: 'universal-3-5-pro' })
  await speech.stop()
})

test('what is said while the cloud is away is written down once it is back', async () => {
  const speech = await startSpeechServices()
  const cloud = await signInToTestCloud({ speech })
  vi.stubEnv('QUARTZMILL_FEATURE_MANAGED_DEEPGRAM', 'true')
  const bound = cloud.setup.addWorkspace('of-another-computer', 'Ferries')
  getDb().prepare('UPDATE quartzmill_workspaces SET cloud_workspace_id = ?').run(bound)

  // The cloud breaks off transcription requests until recover() is called.
  const recover = cloud.on(/transcription/, 'break')
  const emit = vi.fn()
  const session = await startTranscriptionSession({ provider: 'deepgram' }, emit)
  pushTranscriptionChunk(session, Buffer.from(speakTones('done').buffer).toString('base64'))
  const trouble = expect.stringContaining('QuartzMill Cloud is unavailable.')
  // The session starts all the same, and the trouble is told through the callback, once.
  expect(emit).toHaveBeenCalledExactlyOnceWith({ sessionId: session, kind: 'error', text: trouble })
  // The text is empty, but canTryAgain says that the audio hasn't been given up.
  expect(await stopTranscriptionSession(session, true)).toEqual({ text: '', trouble, canTryAgain: true })
  recover()
  // Stopping the same session again transcribes the chunk pushed during the outage; after that
  // there is nothing left to try.
  expect(await stopTranscriptionSession(session, true)).toEqual({ text: 'done', canTryAgain: false })

  // A refusal is unlike an outage: the cloud did answer, so the start itself fails.
  cloud.on(/transcription/, 403)
  await expect(startTranscriptionSession({ provider: 'deepgram' }, emit)).rejects.toThrow('could not start')
  await speech.stop()
})
