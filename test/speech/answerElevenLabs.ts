/*
 * Imitates three ElevenLabs requests: the user, the voices in pages, and speech for a text. Any
 * other request yields undefined, so that the caller can try another service. The key is checked
 * before anything else, then the voice, the model and the length of the text; a failed check is
 * thrown as a Refusal.
 */
import type { Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import type { AskedRequest, SpeechServices } from './speechServices'

const MODELS = ['eleven_v3', 'eleven_multilingual_v2', 'eleven_flash_v2_5', 'eleven_flash_v2']
const LONGEST_TEXT = 5000

const refusal = (code: number, status: string, message: string) =>
  new Refusal(code, { detail: { status, message } })

export function answerElevenLabs(services: SpeechServices, request: AskedRequest): Reply | undefined {
  const { method, path, query, headers, body } = request
  const line = `${method} ${path}`
  if (!/^(GET \/v1\/user|GET \/v2\/voices|POST \/v1\/text-to-speech\/.+)$/.test(line)) return undefined
  if (headers['xi-api-key'] !== services.apiKey)
    throw new Refusal(services.wrongKeyStatus, {
      detail: { type: 'authentication_error', code: 'invalid_api_key', message: 'Invalid API key' },
    })
  if (line === 'GET /v1/user')
    return { body: { user_id: 'user-1', subscription: { tier: 'creator', status: 'active' } } }
  if (line === 'GET /v2/voices') {
    // The page token is the index of the next voice. With 12 voices and no query, the first page
    // holds ten and gives "10", and the second holds two and gives null. Exactly ten voices make
    // one page.
    const start = Number(query.next_page_token ?? 0)
    const end = start + Number(query.page_size ?? 10)
    const has_more = end < services.voices.length
    const next_page_token = has_more ? String(end) : null
    return { body: { voices: services.voices.slice(start, end), has_more, next_page_token } }
  }
  const voiceId = decodeURIComponent(path.split('/').at(-1)!)
  const { text, model_id } = JSON.parse(body.toString())
  if (!services.voices.some(({ voice_id }) => voice_id === voiceId))
    throw refusal(404, 'voice_not_found', `A voice with voice_id ${voiceId} was not found.`)
  if (!MODELS.includes(model_id))
    throw refusal(400, 'model_not_found', `A model with model ID ${model_id} does not exist.`)
  // A text of exactly 5000 UTF-16 units still passes.
  if (text.length > LONGEST_TEXT) throw refusal(400, 'max_character_limit_exceeded', 'The text is too long.')
  return { headers: { 'content-type': 'audio/mpeg' }, body: services.speak(text) }
}
