/*
 * Uses the speech services that the cloud provides: voices and speech from ElevenLabs, and clips
 * and live sessions transcribed by Deepgram or AssemblyAI. Calls that use a provider first check
 * its desktop switch, then find the id by which the cloud knows the active workspace, and send
 * both through callManagedServices, which turns a failed status into a ProviderError. Replies are
 * checked against a schema, or by size for audio. A live session is only opened and settled here:
 * its id comes from startSession and goes back with the usage once it has ended.
 */
import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import {
  type ManagedServiceCapabilities,
  managedServiceCapabilitiesSchema,
} from '../../shared/cloud/cloudAccount'
import type {
  ElevenLabsTextToSpeechInput,
  ElevenLabsTextToSpeechResult,
  ElevenLabsVoice,
} from '../../shared/standups/speech'
import { ProviderError } from '../http/errors'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'
import { openCloudAccount } from './account/getCloudAuthController'
import { readReply } from './account/readReply'
import { type CloudRequest, responseError } from './account/sendToCloud'
import { cloudLocalId } from './leases/inventory'
import { managedDesktopProviderEnabled, requireManagedDesktopProvider } from './speechSwitches'

export interface ManagedClip {
  audio: Uint8Array
  mimeType: string
  model?: string
  durationMs: number
}

/**
 * The part of the cloud's session that callers may rely on. The reply is checked for more fields
 * than these.
 */
export interface ManagedLiveSession {
  id: string
  accessToken: string
  maxDurationMs: number
}

/** What the cloud is told of a live session that has ended. */
export interface TranscriptionSessionUsage {
  providerRequestId?: string
  observedDurationMs: number
  providerAudioDurationMs?: number
  providerSessionDurationMs?: number
  status: 'succeeded' | 'cancelled' | 'unknown'
}

const SPEECH_FORMAT = 'mp3_44100_128'
/**
 * In bytes: 20 * 1024 * 1024 is 20971520.
 */
const LARGEST_SPEECH = 20 * 1024 * 1024
/**
 * Sent as the longest duration wanted, 900000 ms. The reply carries a maxDurationMs of its own,
 * and that is the one handed to the caller.
 */
const LONGEST_SESSION_MS = 15 * 60_000
/**
 * Generating speech or transcribing a clip may take far longer than an ordinary request, so these
 * two calls wait up to 300000 ms for the whole reply.
 */
const SPEECH_PATIENCE_MS = 5 * 60_000

const JSON_BODY = { 'Content-Type': 'application/json' }
/** Names a request, so that the cloud bills it once. Each call gets a new name: what a caller repeats is paid again. */
const paidOnce = () => ({ 'Idempotency-Key': randomUUID() })

const voicesSchema = z.object({
  voices: z.object({ id: z.string(), name: z.string(), category: z.string().optional() }).array(),
})

const transcriptionResultSchema = z.object({
  text: z.string(),
  usage: z.object({ reservationId: z.string(), quantity: z.string(), unit: z.string() }),
})

const liveSessionSchema = z.object({
  session: z.object({
    id: z.string(),
    providerId: z.enum(['deepgram', 'assemblyai']),
    accessToken: z.string().min(1),
    expiresAt: z.string(),
    websocketUrl: z.url(),
    authScheme: z.enum(['Bearer', 'Token', 'Query']),
    model: z.string(),
    maxDurationMs: z.int().positive(),
  }),
})

/** `failure` is what the user reads when the cloud gives no reason. */
async function callManagedServices(path: string, init: CloudRequest, failure: string): Promise<Response> {
  // Throws for any status that isn't a success, so callers read the reply without checking it
  // again. The error keeps the status, by which a refusal such as 403 can be told from a failure
  // of the service.
  const account = await openCloudAccount()
  const reply = await account.request(`/api/v1/managed-services/${path}`, init)
  if (!reply.ok) throw new ProviderError((await responseError(reply, failure)).message, reply.status)
  return reply
}

/**
 * The active workspace is read anew for each call, and its id is translated first, since a bound
 * workspace may have another local id in the cloud.
 */
async function workspaceQuery(): Promise<URLSearchParams> {
  return new URLSearchParams({ workspaceLocalId: await cloudLocalId(getActiveWorkspaceId()) })
}

/** What the cloud provides for the active workspace, as far as this desktop may use it. */
export async function managedServiceCapabilities(): Promise<ManagedServiceCapabilities> {
  const reply = await callManagedServices(
    `capabilities?${await workspaceQuery()}`,
    { cache: 'no-store' },
    'QuartzMill Cloud managed services could not be loaded.',
  )
  const { workspace, capabilities } = await readReply(managedServiceCapabilitiesSchema, reply)
  // A provider switched off here is kept in the list, in its place, but loses its quotas and
  // whatever availability the cloud reported. The reason then names the desktop and not the
  // account.
  return {
    workspace,
    capabilities: capabilities.map(capability =>
      managedDesktopProviderEnabled(capability.providerId)
        ? capability
        : {
            providerId: capability.providerId,
            available: false,
            reason: 'desktop_rollout_disabled',
            quotas: [],
          },
    ),
  }
}

export async function listQuartzMillElevenLabsVoices(): Promise<ElevenLabsVoice[]> {
  // Checked before anything is sent, so a provider that is switched off costs no request.
  requireManagedDesktopProvider('elevenlabs')
  const reply = await callManagedServices(
    `elevenlabs/voices?${await workspaceQuery()}`,
    { cache: 'no-store' },
    'QuartzMill Cloud voices could not be loaded.',
  )
  return (await readReply(voicesSchema, reply)).voices
}

export async function createQuartzMillElevenLabsSpeech({
  text,
  voiceId,
  modelId,
  outputFormat = SPEECH_FORMAT,
}: ElevenLabsTextToSpeechInput): Promise<ElevenLabsTextToSpeechResult> {
  requireManagedDesktopProvider('elevenlabs')
  const workspaceLocalId = await cloudLocalId(getActiveWorkspaceId())
  // JSON.stringify leaves out a modelId that is undefined, so the cloud gets no such field when
  // the caller names no model.
  const body = JSON.stringify({ text, voiceId, modelId, outputFormat, workspaceLocalId })
  const reply = await callManagedServices(
    'elevenlabs/speech',
    {
      method: 'POST',
      headers: { ...JSON_BODY, ...paidOnce() },
      body,
      patienceMs: SPEECH_PATIENCE_MS,
    },
    'QuartzMill Cloud could not generate speech.',
  )
  // The reply is raw audio with no schema to check it, so its size is the test: zero bytes are
  // refused, and so is anything above the limit, while exactly 20971520 bytes still pass.
  const audio = Buffer.from(await reply.arrayBuffer())
  if (audio.length === 0 || audio.length > LARGEST_SPEECH)
    throw new Error('QuartzMill Cloud returned invalid speech audio.')
  // Parameters are cut off: "audio/mpeg; charset=binary" becomes "audio/mpeg". A missing or blank
  // header counts as audio/mpeg too.
  const mimeType = reply.headers.get('content-type')?.split(';')[0]?.trim() || 'audio/mpeg'
  return { audioBase64: audio.toString('base64'), mimeType, outputFormat }
}

/**
 * What differs between the two transcribers. The model is used when the caller names none, and the
 * name appears in the error message of a live session.
 */
interface ManagedTranscriber {
  providerId: 'deepgram' | 'assemblyai'
  name: string
  usualModel: string
}

const DEEPGRAM: ManagedTranscriber = { providerId: 'deepgram', name: 'Deepgram', usualModel: 'nova-3' }
const ASSEMBLYAI: ManagedTranscriber = {
  providerId: 'assemblyai',
  name: 'AssemblyAI',
  usualModel: 'universal-3-5-pro',
}

/**
 * The body is the recording itself, under its own content type, so the workspace, model and
 * duration have to travel in the query. A clip of 1200 ms for Deepgram without a model gives
 * model=nova-3&durationMs=1200 after the workspace.
 */
async function transcribe(
  { providerId, usualModel }: ManagedTranscriber,
  { audio, mimeType, model = usualModel, durationMs }: ManagedClip,
): Promise<{ text: string }> {
  requireManagedDesktopProvider(providerId)
  const query = await workspaceQuery()
  query.set('model', model)
  query.set('durationMs', String(durationMs))
  const reply = await callManagedServices(
    `transcription/${providerId}?${query}`,
    {
      method: 'POST',
      headers: { 'Content-Type': mimeType, ...paidOnce() },
      body: audio,
      patienceMs: SPEECH_PATIENCE_MS,
    },
    'QuartzMill Cloud could not transcribe the audio.',
  )
  return readReply(transcriptionResultSchema, reply)
}

/**
 * Unlike a clip, a session is asked for in JSON and sends no audio. It also keeps the usual time
 * limit, since the cloud only has to open it.
 */
async function startSession(
  { providerId, name, usualModel }: ManagedTranscriber,
  { model = usualModel }: { model?: string },
): Promise<ManagedLiveSession> {
  requireManagedDesktopProvider(providerId)
  const workspaceLocalId = await cloudLocalId(getActiveWorkspaceId())
  const body = JSON.stringify({ workspaceLocalId, model, maxDurationMs: LONGEST_SESSION_MS })
  const reply = await callManagedServices(
    `transcription/${providerId}/sessions`,
    { method: 'POST', headers: { ...JSON_BODY, ...paidOnce() }, body },
    `QuartzMill Cloud could not start live ${name} transcription.`,
  )
  return (await readReply(liveSessionSchema, reply)).session
}

export const transcribeQuartzMillDeepgram = (clip: ManagedClip) => transcribe(DEEPGRAM, clip)
export const transcribeQuartzMillAssemblyAi = (clip: ManagedClip) => transcribe(ASSEMBLYAI, clip)
export const startQuartzMillDeepgramSession = (input: { model?: string }) => startSession(DEEPGRAM, input)
export const startQuartzMillAssemblyAiSession = (input: { model?: string }) => startSession(ASSEMBLYAI, input)

/**
 * Doesn't look at the provider's switch, so a session already started can still be settled after
 * the switch is turned off. The reply's content is ignored, but a refused report throws, and the
 * caller has to deal with that.
 */
export async function completeQuartzMillTranscriptionSession(
  sessionId: string,
  usage: TranscriptionSessionUsage,
): Promise<void> {
  await callManagedServices(
    `transcription/sessions/${encodeURIComponent(sessionId)}/complete`,
    { method: 'POST', headers: JSON_BODY, body: JSON.stringify(usage) },
    'QuartzMill Cloud could not settle live transcription usage.',
  )
}
