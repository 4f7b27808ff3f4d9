import { defaultDeepgramModelId } from '../../shared/standups/transcription'
import { deepgramBaseUrl } from './addresses'
import { requestSpeech, type SpeechReply } from './requestSpeech'
import type { SpeechAccount } from './speechConnection'

export interface AudioClip {
  audio: Uint8Array
  mimeType?: string
  model?: string
}

export async function testDeepgramConnection({ apiKey }: { apiKey: string }): Promise<SpeechAccount> {
  const reply = await requestSpeech('deepgram', `${deepgramBaseUrl()}/v1/projects`, apiKey)
  if (reply.isRefused) throw new Error('Deepgram rejected the API key.')
  if (!reply.isOk) throw new Error(formatDeepgramError(reply))
  const { projects } = reply.read<{ projects?: { name?: string }[] }>()
  const name = projects?.[0]?.name
  return { accountLabel: name ? `Deepgram — ${name}` : 'Deepgram' }
}

interface ListenReply {
  results?: { channels?: { alternatives?: { transcript?: string }[] }[] }
}

export async function transcribeDeepgramClip(
  apiKey: string,
  { audio, mimeType, model }: AudioClip,
): Promise<{ text: string }> {
  const query = new URLSearchParams({
    model: model || defaultDeepgramModelId,
    smart_format: 'true',
    punctuate: 'true',
    ...deepgramLanguage(model),
  })
  const reply = await requestSpeech('deepgram', `${deepgramBaseUrl()}/v1/listen?${query}`, apiKey, {
    method: 'POST',
    headers: { 'content-type': mimeType || 'audio/webm' },
    body: audio,
    headersTimeout: 30_000,
    bodyTimeout: 120_000,
  })
  if (reply.isRefused) throw new Error('Deepgram rejected the saved API key. Reconnect and try again.')
  if (!reply.isOk) throw new Error(formatDeepgramError(reply))
  const { results } = reply.read<ListenReply>()
  return { text: results?.channels?.[0]?.alternatives?.[0]?.transcript?.trim() ?? '' }
}

/** Deepgram takes every language for English unless told otherwise. Only this model knows several at once. */
export function deepgramLanguage(model: string | undefined): { language?: string } {
  return (model || defaultDeepgramModelId) === 'nova-3' ? { language: 'multi' } : {}
}

function formatDeepgramError({ status, failure }: SpeechReply): string {
  return String(failure.err_msg || failure.message || `Deepgram request failed with HTTP ${status}.`)
}
