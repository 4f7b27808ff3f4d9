/*
 * Tests Deepgram keys and transcribes recordings with a single request each. Both paths share
 * listen, which builds the query and sends the audio: the key test uses it with a silent clip when
 * the projects may not be read, the transcription with the real recording and with repeats
 * switched on.
 */
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import { defaultDeepgramModelId } from '../../shared/standups/transcription'
import { deepgramBaseUrl } from './addresses'
import { isForbidden, requestSpeech, requireOk, type SpeechReply } from './requestSpeech'
import type { SpeechAccount } from './speechConnection'

/** A recording of a quarter of a second in which nobody speaks. */
const SILENT_CLIP = pcmChunksToWav([new Uint8Array(8000)])

/**
 * Without a type the audio is sent as "audio/webm", and without a model the default one is used.
 */
export interface AudioClip {
  audio: Uint8Array
  mimeType?: string
  model?: string
}

export async function testDeepgramConnection({ apiKey }: { apiKey: string }): Promise<SpeechAccount> {
  const reply = await requestSpeech('deepgram', `${deepgramBaseUrl()}/v1/projects`, apiKey)
  // A key that may only transcribe can't read the projects, but does all that is needed here.
  const isRestricted = !reply.isRefused && isForbidden(reply.status)
  // Example: a 403 with an explanation is no refusal, so the silent clip is tried. If that fails
  // too, the code falls through and reports the first reply, the one about the projects.
  if (isRestricted && (await listen(apiKey, { audio: SILENT_CLIP, mimeType: 'audio/wav' })).isOk)
    return { accountLabel: 'Deepgram' }
  requireOk(reply, 'Deepgram rejected the API key.', formatDeepgramError)
  const { projects } = reply.read<{ projects?: { name?: string }[] }>()
  // The first project lends its name to the label. An account without named projects is still
  // accepted.
  const name = projects?.[0]?.name
  return { accountLabel: name ? `Deepgram — ${name}` : 'Deepgram' }
}

interface ListenReply {
  results?: { channels?: { alternatives?: { transcript?: string }[] }[] }
}

export async function transcribeDeepgramClip(apiKey: string, clip: AudioClip): Promise<{ text: string }> {
  const reply = await listen(apiKey, clip, true)
  requireOk(reply, 'Deepgram rejected the saved API key. Reconnect and try again.', formatDeepgramError)
  const { results } = reply.read<ListenReply>()
  // Every level may be absent. A reply such as { results: {} } gives an empty text instead of an
  // error.
  return { text: results?.channels?.[0]?.alternatives?.[0]?.transcript?.trim() ?? '' }
}

/**
 * Repeats are off by default, so a key test gets its answer after one try.
 */
function listen(
  apiKey: string,
  { audio, mimeType, model }: AudioClip,
  isRepeated = false,
): Promise<SpeechReply> {
  // The model is passed on as it came, because deepgramLanguage applies the same default itself.
  // The two must agree, or the language would not fit the model in the query.
  const query = new URLSearchParams({
    model: model || defaultDeepgramModelId,
    smart_format: 'true',
    punctuate: 'true',
    ...deepgramLanguage(model),
  })
  return requestSpeech('deepgram', `${deepgramBaseUrl()}/v1/listen?${query}`, apiKey, {
    method: 'POST',
    headers: { 'content-type': mimeType || 'audio/webm' },
    body: audio,
    headersTimeout: 30_000,
    bodyTimeout: 120_000,
    isRepeated,
  })
}

function formatDeepgramError({ reason, status }: SpeechReply): string {
  return reason ?? `Deepgram request failed with HTTP ${status}.`
}

/** Unless it is told otherwise, Deepgram takes every language for English. Only "nova-3" knows several at once. */
export function deepgramLanguage(model: string | undefined): { language?: string } {
  return (model || defaultDeepgramModelId) === 'nova-3' ? { language: 'multi' } : {}
}
