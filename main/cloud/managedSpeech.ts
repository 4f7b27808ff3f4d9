import type {
  ElevenLabsTextToSpeechInput,
  ElevenLabsTextToSpeechResult,
  ElevenLabsVoice,
} from '../../shared/speech'
import { type ManagedSpeechProviderId, requireManagedDesktopProvider } from './speechSwitches'

export interface ManagedClip {
  audio: Uint8Array
  mimeType: string
  model?: string
  durationMs: number
}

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

const NOT_YET = "This version can't use a QuartzMill Cloud account yet."

function refuse(providerId: ManagedSpeechProviderId): never {
  requireManagedDesktopProvider(providerId)
  throw new Error(NOT_YET)
}

export async function listQuartzMillElevenLabsVoices(): Promise<ElevenLabsVoice[]> {
  return refuse('elevenlabs')
}

export async function createQuartzMillElevenLabsSpeech(
  _input: ElevenLabsTextToSpeechInput,
): Promise<ElevenLabsTextToSpeechResult> {
  return refuse('elevenlabs')
}

export async function transcribeQuartzMillDeepgram(_clip: ManagedClip): Promise<{ text: string }> {
  return refuse('deepgram')
}

export async function startQuartzMillDeepgramSession(_input: {
  model?: string
}): Promise<ManagedLiveSession> {
  return refuse('deepgram')
}

export async function transcribeQuartzMillAssemblyAi(_clip: ManagedClip): Promise<{ text: string }> {
  return refuse('assemblyai')
}

export async function startQuartzMillAssemblyAiSession(_input: {
  model?: string
}): Promise<ManagedLiveSession> {
  return refuse('assemblyai')
}

export async function completeQuartzMillTranscriptionSession(
  _sessionId: string,
  _usage: TranscriptionSessionUsage,
): Promise<void> {
  throw new Error(NOT_YET)
}
