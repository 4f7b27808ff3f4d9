import { type ChatMessage, createOpenRouterChatCompletion } from './chat'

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
  const request = { model, messages, maxTokens: MAX_TOKENS, pauseMs: 180_000 }
  const { message } = await createOpenRouterChatCompletion(apiKey, request)
  return { text: message.content?.trim() ?? '' }
}
