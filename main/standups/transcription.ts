import { randomUUID } from 'node:crypto'
import { findProvider } from '../../shared/connections/providers'
import type {
  TranscriptionDeltaEvent,
  TranscriptionModel,
  TranscriptionProviderId,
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
import { transcribeAssemblyAiClip } from '../speech/assemblyAi'
import { transcribeDeepgramClip } from '../speech/deepgram'
import { staticTranscriptionModels } from '../speech/transcriptionModels'
import { requireApiKey } from '../store/connections/requireApiKey'
import { assemblyAiLiveModel } from './live/AssemblyAiStreamingSession'
import type { BufferingSession, TranscriptionConfig, TranscriptionDelta } from './live/BufferingSession'
import { createTranscriptionSession } from './live/createTranscriptionSession'

/** The services that come through QuartzMill Cloud, unless a switch says to use a key of one's own. */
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

const liveSessions = new Map<string, BufferingSession>()

export async function listTranscriptionModels(
  provider: TranscriptionProviderId,
): Promise<TranscriptionModel[]> {
  if (provider !== 'openrouter') return staticTranscriptionModels(provider)
  return listOpenRouterAudioModels(resolveTranscriptionApiKey(provider))
}

export async function transcribeClip(
  { provider, model }: TranscriptionConfig,
  { audio, mimeType, durationMs }: Clip,
): Promise<{ text: string }> {
  if (provider === 'openrouter') {
    const apiKey = resolveTranscriptionApiKey(provider)
    if (!model) throw new Error('Choose an OpenRouter audio model before transcribing.')
    const sent = { model, audioBase64: audio.toString('base64'), format: audioFormatToken(mimeType) }
    return transcribeAudioViaOpenRouter(apiKey, sent)
  }
  const { usesLocalKey, transcribe, transcribeManaged } = SPEECH_SERVICES[provider]
  if (usesLocalKey()) return transcribe(resolveTranscriptionApiKey(provider), { audio, mimeType, model })
  if (durationMs === undefined)
    throw new Error(
      `QuartzMill Cloud requires the audio duration before ${findProvider(provider)?.name} transcription.`,
    )
  const { text } = await transcribeManaged({ audio, mimeType, model, durationMs })
  return { text }
}

/** Answers the session's id. Its deltas may come before that. */
export async function startTranscriptionSession(
  config: TranscriptionConfig,
  emit: (delta: TranscriptionDeltaEvent) => void,
): Promise<string> {
  const sessionId = randomUUID()
  const session = await openSession(config, delta => emit({ ...delta, sessionId }))
  liveSessions.set(sessionId, session)
  return sessionId
}

/** A frame may come late, for a session that has ended. */
export function pushTranscriptionChunk(sessionId: string, audioBase64: string): void {
  liveSessions.get(sessionId)?.pushPcm(Buffer.from(audioBase64, 'base64'))
}

/** Empty for a session that has ended already. */
export async function stopTranscriptionSession(sessionId: string): Promise<string> {
  return (await takeSession(sessionId)?.stop()) ?? ''
}

/** For a session whose page has gone: nobody would read what it still hears, but it would go on to cost. */
export async function abandonTranscriptionSession(sessionId: string): Promise<void> {
  await takeSession(sessionId)?.abandon()
}

function takeSession(sessionId: string): BufferingSession | undefined {
  const session = liveSessions.get(sessionId)
  liveSessions.delete(sessionId)
  return session
}

async function openSession(
  config: TranscriptionConfig,
  emit: (delta: TranscriptionDelta) => void,
): Promise<BufferingSession> {
  const { provider, model } = config
  const service = provider === 'openrouter' ? undefined : SPEECH_SERVICES[provider]
  if (!service || service.usesLocalKey()) {
    const apiKey = resolveTranscriptionApiKey(provider)
    return createTranscriptionSession({ config, apiKey, emit })
  }
  const { id, accessToken, maxDurationMs } = await service.startManaged({ model })
  const managedOptions = {
    authScheme: service.authScheme,
    maxDurationMs,
    onComplete: (usage: TranscriptionSessionUsage) => completeQuartzMillTranscriptionSession(id, usage),
    batchFallback: (audio: Buffer, durationMs: number) =>
      service.transcribeManaged({ audio, mimeType: 'audio/wav', model, durationMs }),
  }
  return createTranscriptionSession({ config, apiKey: accessToken, emit, managedOptions })
}

function resolveTranscriptionApiKey(provider: TranscriptionProviderId): string {
  return requireApiKey(provider, `Connect ${findProvider(provider)?.name} before transcribing.`)
}

/** The word by which the gateway knows a recording's format. */
function audioFormatToken(mimeType: string): string {
  const [, subtype = 'webm'] = mimeType.split(';')[0]!.trim().toLowerCase().split('/')
  return { mpeg: 'mp3', 'x-wav': 'wav', wave: 'wav' }[subtype] ?? subtype
}
