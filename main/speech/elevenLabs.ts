/*
 * Tests ElevenLabs keys, lists voices and turns text into speech. The key test and the voice list
 * read JSON through one shared helper, while speech calls requestSpeech itself, because its
 * successful reply is audio and not JSON. None of these requests is repeated after a failure.
 */
import {
  defaultElevenLabsTextToSpeechModelId,
  type ElevenLabsTextToSpeechInput,
  type ElevenLabsTextToSpeechResult,
  type ElevenLabsVoice,
} from '../../shared/standups/speech'
import { elevenLabsBaseUrl } from './addresses'
import { requestSpeech, requireOk, type SpeechReply } from './requestSpeech'
import type { SpeechAccount } from './speechConnection'

/**
 * At 100 voices a page this allows 5000 voices. The limit also ends the loop if the service keeps
 * handing out further page tokens.
 */
const MOST_VOICE_PAGES = 50

const REJECTED = 'ElevenLabs rejected the API key.'
const REJECTED_SAVED = 'ElevenLabs rejected the saved API key. Reconnect and try again.'

export async function testElevenLabsConnection({ apiKey }: { apiKey: string }): Promise<SpeechAccount> {
  const { user_id, subscription } = await elevenLabsJsonRequest<{
    user_id: string
    subscription?: { tier?: string }
  }>('/v1/user', apiKey)
  // The tier is optional, so the label falls back to the bare name: "ElevenLabs - creator" or
  // "ElevenLabs".
  const tier = subscription?.tier
  return { userId: user_id, accountLabel: tier ? `ElevenLabs - ${tier}` : 'ElevenLabs' }
}

interface VoicesReply {
  voices?: { voice_id?: string; name?: string; category?: string; preview_url?: string | null }[]
  has_more?: boolean
  next_page_token?: string | null
}

/** All voices of the account, by name. */
export async function listElevenLabsVoices(apiKey: string): Promise<ElevenLabsVoice[]> {
  const voices: ElevenLabsVoice[] = []
  let token: string | null | undefined
  for (let pages = 0; pages < MOST_VOICE_PAGES; pages += 1) {
    // The first round has no token yet, and spreading undefined adds nothing, so the parameter is
    // left out. For 120 voices in full pages, the second round carries the token and fetches the
    // last 20.
    const query = new URLSearchParams({ page_size: '100', ...(token && { next_page_token: token }) })
    const page = await elevenLabsJsonRequest<VoicesReply>(`/v2/voices?${query}`, apiKey)
    for (const { voice_id, name, category, preview_url } of page.voices ?? [])
      if (voice_id && name)
        voices.push({ id: voice_id, name, category, previewUrl: preview_url ?? undefined })
    // Both has_more and a token are needed to go on. A page that promises more without a token
    // ends the list, since asking again would fetch the first page once more.
    token = page.has_more ? page.next_page_token : undefined
    if (!token) break
  }
  // Sorted after the last page, because the order must hold across pages.
  return voices.sort((a, b) => a.name.localeCompare(b.name))
}

export async function createElevenLabsTextToSpeech(
  apiKey: string,
  { text, voiceId, modelId, outputFormat = 'mp3_44100_128' }: ElevenLabsTextToSpeechInput,
): Promise<ElevenLabsTextToSpeechResult> {
  // The id is encoded to stay one path segment: "voice/odd one" becomes "voice%2Fodd%20one".
  const path = `/v1/text-to-speech/${encodeURIComponent(voiceId)}`
  const query = new URLSearchParams({ output_format: outputFormat })
  const reply = await requestSpeech('elevenlabs', `${elevenLabsBaseUrl()}${path}?${query}`, apiKey, {
    method: 'POST',
    headers: { accept: 'audio/mpeg', 'content-type': 'application/json' },
    body: JSON.stringify({ text, model_id: modelId ?? defaultElevenLabsTextToSpeechModelId }),
    headersTimeout: 30_000,
    bodyTimeout: 120_000,
  })
  // The callback runs for failures other than a refused key.
  requireOk(reply, REJECTED_SAVED, failed => {
    // Some failures of this request are explained in plain text.
    const reason = failed.reason ?? failed.bytes.toString('utf8').trim()
    // A blank body leaves an empty string here, so "||" is needed to reach the message with the
    // status.
    return reason || formatElevenLabsError(failed)
  })
  return { audioBase64: reply.bytes.toString('base64'), mimeType: 'audio/mpeg', outputFormat }
}

async function elevenLabsJsonRequest<Answer>(path: string, apiKey: string): Promise<Answer> {
  const reply = await requestSpeech('elevenlabs', elevenLabsBaseUrl() + path, apiKey)
  requireOk(reply, REJECTED, formatElevenLabsError)
  return reply.read<Answer>()
}

/**
 * Prefers the service's own explanation and names the status when there is none.
 */
function formatElevenLabsError({ reason, status }: SpeechReply): string {
  return reason ?? `ElevenLabs request failed with HTTP ${status}.`
}
