/*
 * Sends a recording to a chat model as base64 audio, together with an instruction to write down
 * just what is said, and returns the trimmed text. It is an ordinary chat completion, whose token
 * limit is settled by the credit check around it.
 */
import type { ChatMessage } from './chat'
import { chatBody } from './chat'
import { postToOpenRouter } from './postToOpenRouter'
import { withinCredits } from './withinCredits'

export interface AudioRequest {
  /** One that understands speech. */
  model: string
  audioBase64: string
  /** Such as "wav". */
  format: string
}

const INSTRUCTION =
  'You are a verbatim transcriber. Write down exactly what is said in the audio, and nothing else: no introduction, no labels, no commentary. When no speech can be understood, answer with nothing at all.'

const MAX_TOKENS = 4000

export async function transcribeAudioViaOpenRouter(
  apiKey: string,
  { model, audioBase64, format }: AudioRequest,
): Promise<{ text: string }> {
  const messages: ChatMessage[] = [
    { role: 'system', content: INSTRUCTION },
    {
      role: 'user',
      content: [
        { type: 'text', text: 'Transcribe this audio.' },
        { type: 'input_audio', input_audio: { data: audioBase64, format } },
      ],
    },
  ]
  // The body has to use the limit passed to the callback, not the constant, or a limit adapted to
  // the credits would have no effect.
  const { choices } = await withinCredits(MAX_TOKENS, maxTokens =>
    postToOpenRouter<{ choices?: { message?: { content?: string | null } }[] }>(apiKey, {
      path: '/chat/completions',
      body: chatBody({ model, messages, maxTokens }),
      pauseMs: 180_000,
    }),
  )
  // Silence gives an empty text, and so does an answer without choices or content; the caller
  // can't tell them apart.
  return { text: choices?.[0]?.message?.content?.trim() ?? '' }
}
