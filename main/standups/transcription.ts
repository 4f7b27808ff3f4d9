import { randomUUID } from 'node:crypto'
import { findProvider } from '../../shared/connections/providers'
import type {
  TranscriptionDeltaEvent,
  TranscriptionModel,
  TranscriptionProviderId,
  TranscriptionStopResult,
} from '../../shared/standups/transcription'
import {
  completeQuartzMillTranscriptionSession,
  startQuartzMillAssemblyAiSession,
  startQuartzMillDeepgramSession,
  type TranscriptionSessionUsage,
  transcribeQuartzMillAssemblyAi,
  transcribeQuartzMillDeepgram,
} from '../cloud/managedSpeech'
import { useLocalAssemblyAiFallback, useLocalDeepgramFallback } from '../cloud/speechSwitches'
import { listOpenRouterAudioModels } from '../gateway/models'
import { transcribeAudioViaOpenRouter } from '../gateway/transcribeAudio'
import { mayPass } from '../http/errors'
import { sleep } from '../http/sleep'
import { summarizeError } from '../log'
import { transcribeAssemblyAiClip } from '../speech/assemblyAi'
import { transcribeDeepgramClip } from '../speech/deepgram'
import { staticTranscriptionModels } from '../speech/transcriptionModels'
import { requireApiKey } from '../store/connections/requireApiKey'
import { assemblyAiLiveModel } from './live/AssemblyAiStreamingSession'
import type { BufferingSession, TranscriptionConfig, TranscriptionDelta } from './live/BufferingSession'
import { createTranscriptionSession } from './live/createTranscriptionSession'
import { DeafSession } from './live/DeafSession'
import { isSilentWav } from './live/silence'

/** Services that are reached through QuartzMill Cloud, unless a setting says to use the user's own key. */
const SPEECH_SERVICES = {
  deepgram: {
    usesLocalKey: useLocalDeepgramFallback,
    transcribe: transcribeDeepgramClip,
    transcribeManaged: transcribeQuartzMillDeepgram,
    startManaged: startQuartzMillDeepgramSession,
    authScheme: 'Bearer',
  },
  assemblyai: {
    usesLocalKey: useLocalAssemblyAiFallback,
    transcribe: transcribeAssemblyAiClip,
    transcribeManaged: transcribeQuartzMillAssemblyAi,
    startManaged: ({ model }: { model?: string }) =>
      startQuartzMillAssemblyAiSession({ model: assemblyAiLiveModel(model) }),
    authScheme: 'Query',
  },
} as const

interface Clip {
  audio: Buffer
  mimeType: string
  durationMs?: number
}

interface LiveSession {
  session: BufferingSession
  state: 'listening' | 'stopping' | 'incomplete'
  failedAt?: number
}

/** The pause that a service gets after a failure, before it is asked again. */
const RECOVERY_MS = 5000

const liveSessions = new Map<string, LiveSession>()

export async function listTranscriptionModels(
  provider: TranscriptionProviderId,
): Promise<TranscriptionModel[]> {
  if (provider !== 'openrouter') return staticTranscriptionModels(provider)
  return listOpenRouterAudioModels(await resolveTranscriptionApiKey(provider))
}

export async function transcribeClip(
  { provider, model }: TranscriptionConfig,
  { audio, mimeType, durationMs }: Clip,
): Promise<{ text: string }> {
  if (provider === 'openrouter') {
    const apiKey = await resolveTranscriptionApiKey(provider)
    if (!model) throw new Error('Choose an OpenRouter audio model before transcribing.')
    if (isSilentWav(audio)) return { text: '' }
    const sent = { model, audioBase64: audio.toString('base64'), format: audioFormatToken(mimeType) }
    const { text } = await transcribeAudioViaOpenRouter(apiKey, sent)
    return { text }
  }
  const { usesLocalKey, transcribe, transcribeManaged } = SPEECH_SERVICES[provider]
  if (usesLocalKey())
    return transcribe(await resolveTranscriptionApiKey(provider), { audio, mimeType, model })
  if (durationMs === undefined)
    throw new Error(
      `QuartzMill Cloud requires the audio duration before ${findProvider(provider)?.name} transcription.`,
    )
  const { text } = await transcribeManaged({ audio, mimeType, model, durationMs })
  return { text }
}

/** Begins a live session and returns its id. The session may emit deltas before that. */
export async function startTranscriptionSession(
  config: TranscriptionConfig,
  emit: (delta: TranscriptionDeltaEvent) => void,
): Promise<string> {
  // Services allow few connections at once, so this waits until ending sessions are disconnected. It doesn't wait for
  // their texts, which may take much longer.
  await Promise.all([...liveSessions.values()].map(({ session }) => session.disconnected))
  const sessionId = randomUUID()
  const session = await openSession(config, delta => emit({ ...delta, sessionId }))
  liveSessions.set(sessionId, { session, state: 'listening' })
  return sessionId
}

/** Hands a frame of sound to its session. A frame that comes after the session's end is dropped. */
export function pushTranscriptionChunk(sessionId: string, audioBase64: string): void {
  const live = liveSessions.get(sessionId)
  if (live?.state === 'listening') live.session.pushPcm(Buffer.from(audioBase64, 'base64'))
}

/**
 * Ends a session and returns its text, which is empty if the session had ended already. With `keepsIncomplete`, a
 * session that can try again is kept: stopping it once more does so.
 */
export async function stopTranscriptionSession(
  sessionId: string,
  keepsIncomplete = false,
): Promise<TranscriptionStopResult> {
  const live = liveSessions.get(sessionId)
  if (!live || live.state === 'stopping') return { text: '' }
  live.state = 'stopping'
  // A service that failed a moment ago would fail again.
  if (live.failedAt !== undefined) await sleep(live.failedAt + RECOVERY_MS - Date.now())
  const text = await live.session.stop()
  const { trouble } = live.session
  const canTryAgain = keepsIncomplete && live.session.canTryAgain
  if (canTryAgain) Object.assign(live, { state: 'incomplete', failedAt: Date.now() })
  else liveSessions.delete(sessionId)
  return { text, trouble, canTryAgain }
}

/** Ends a session whose page was closed. Nobody would read its text, and it would go on to cost money. */
export async function abandonTranscriptionSession(sessionId: string): Promise<void> {
  const live = liveSessions.get(sessionId)
  liveSessions.delete(sessionId)
  await live?.session.abandon()
}

async function openSession(
  config: TranscriptionConfig,
  emit: (delta: TranscriptionDelta) => void,
): Promise<BufferingSession> {
  const { provider, model } = config
  const service = provider === 'openrouter' ? undefined : SPEECH_SERVICES[provider]
  if (!service || service.usesLocalKey()) {
    const apiKey = await resolveTranscriptionApiKey(provider)
    return createTranscriptionSession({ config, apiKey, emit })
  }
  const transcribe = (audio: Buffer, durationMs: number) =>
    service.transcribeManaged({ audio, mimeType: 'audio/wav', model, durationMs })
  try {
    const { id, accessToken, maxDurationMs } = await service.startManaged({ model })
    const managedOptions = {
      authScheme: service.authScheme,
      maxDurationMs,
      onComplete: (usage: TranscriptionSessionUsage) => completeQuartzMillTranscriptionSession(id, usage),
      batchFallback: transcribe,
    }
    return createTranscriptionSession({ config, apiKey: accessToken, emit, managedOptions })
  } catch (error) {
    if (!mayPass(error)) throw error
    return new DeafSession({ emit, reason: summarizeError(error), transcribe })
  }
}

function resolveTranscriptionApiKey(provider: TranscriptionProviderId): Promise<string> {
  return requireApiKey(provider, `Connect ${findProvider(provider)?.name} before transcribing.`)
}

/** The gateway's name for a recording's format. */
function audioFormatToken(mimeType: string): string {
  const [, subtype = 'webm'] = mimeType.split(';')[0]!.trim().toLowerCase().split('/')
  return { mpeg: 'mp3', 'x-wav': 'wav', wave: 'wav' }[subtype] ?? subtype
}
