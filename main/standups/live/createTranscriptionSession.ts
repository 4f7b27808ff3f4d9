/*
 * Picks the class that transcribes a live session by the configured provider. Deepgram and
 * AssemblyAI sessions get the options whole. Any other provider ends up with the buffered
 * OpenRouter session, which gets just config, key and emit.
 */
import { AssemblyAiStreamingSession } from './AssemblyAiStreamingSession'
import type { BufferingSession } from './BufferingSession'
import { DeepgramStreamingSession } from './DeepgramStreamingSession'
import { OpenRouterBufferedSession } from './OpenRouterBufferedSession'
import type { StreamingOptions } from './StreamingSession'

/** Begins a live session with the configured service. */
export function createTranscriptionSession(options: StreamingOptions): BufferingSession {
  const { config, apiKey, emit } = options
  if (config.provider === 'deepgram') return new DeepgramStreamingSession(options)
  if (config.provider === 'assemblyai') return new AssemblyAiStreamingSession(options)
  return new OpenRouterBufferedSession(config, apiKey, emit)
}
