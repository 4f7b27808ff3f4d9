/*
 * Imitates how Deepgram and AssemblyAI transcribe recordings, by reading the tones in a WAV file
 * as words. Deepgram answers within one request. AssemblyAI takes three: an upload keeps the bytes
 * under a new address, a transcript request turns them into text and keeps that under an id, and a
 * lookup returns it. Both maps belong to the module, so services started in the same process share
 * them.
 */
import type { Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import type { AskedRequest, SpeechServices } from './speechServices'
import { hearTones, readWav } from './tones'

const DEEPGRAM_MODELS = ['nova-3', 'nova-2', 'enhanced', 'base']
const ASSEMBLYAI_MODELS = ['universal-3-5-pro', 'universal-2']
/** "universal-2" knows all languages, and the better model only a few. */
const knows = (model: string, language: string) => model === 'universal-2' || ['en', 'de'].includes(language)

/** The words of a recording; only WAV files can be read here. */
export function transcribe(recording: Buffer): string {
  return recording.subarray(0, 4).toString() === 'RIFF' ? hearTones(readWav(recording)).heard.join(' ') : ''
}

/**
 * Without a query this checks "base" with "en", which passes. "multi" passes with "nova-2" but not
 * with "enhanced". Live sessions are checked here too, before they are let in.
 */
export function requireDeepgramModel({ model = 'base', language = 'en' }: Record<string, string>): void {
  if (!DEEPGRAM_MODELS.includes(model) || (language === 'multi' && !model.startsWith('nova')))
    throw new Refusal(400, {
      err_code: 'Bad Request',
      err_msg: 'Bad Request: No such model/language/tier combination found.',
    })
}

export function answerDeepgram(services: SpeechServices, request: AskedRequest): Reply | undefined {
  const { method, path, query, headers, body } = request
  const line = `${method} ${path}`
  if (!['GET /v1/projects', 'POST /v1/listen'].includes(line)) return undefined
  if (headers.authorization !== `Token ${services.apiKey}`)
    throw new Refusal(401, { err_code: 'INVALID_AUTH', err_msg: 'Invalid credentials.' })
  if (line === 'GET /v1/projects') return { body: { projects: [{ project_id: 'project-1', name: 'Acme' }] } }
  requireDeepgramModel(query)
  const alternatives = [{ transcript: transcribe(body), confidence: 1, words: [] }]
  return { body: { metadata: { request_id: 'request-1' }, results: { channels: [{ alternatives }] } } }
}

/** Recordings by the address that they were given. */
const uploads = new Map<string, Buffer>()
const transcripts = new Map<string, { text: string; error?: string; polls: number }>()

export function answerAssemblyAi(services: SpeechServices, request: AskedRequest): Reply | undefined {
  const { method, path, headers, body } = request
  if (!/^\/v2\/(upload|transcript)/.test(path)) return undefined
  if (headers.authorization !== services.apiKey)
    throw new Refusal(401, { error: 'Authentication error, API token missing/invalid' })
  // "/v2/transcript/transcript-0" splits into an empty part, "v2", "transcript" and the id.
  // Without an id, a GET is answered with an empty list.
  const id = path.split('/')[3]
  if (method === 'GET' && !id) return { body: { page_details: { limit: 1 }, transcripts: [] } }
  if (method === 'GET') {
    const transcript = transcripts.get(id!)
    if (!transcript) throw new Refusal(400, { error: 'Transcript lookup error, transcript id not found' })
    transcript.polls += 1
    const { text, error } = transcript
    return { body: error ? { id, status: 'error', error } : { id, status: 'completed', text } }
  }
  if (path === '/v2/upload') {
    // Entries are never removed, so the size is a number that no earlier upload has; the first
    // address ends in "/uploads/0".
    const upload_url = `${services.url}/uploads/${uploads.size}`
    uploads.set(upload_url, body)
    return { body: { upload_url } }
  }
  const { audio_url, speech_models, language_detection, language_detection_options } = JSON.parse(
    body.toString(),
  )
  const upload = uploads.get(audio_url)
  if (!upload) throw new Refusal(400, { error: 'The audio_url can not be reached.' })
  // A missing list is refused, but an empty one passes, since every() holds for no items. With
  // language detection it then counts as foreign below.
  if (!speech_models?.every((model: string) => ASSEMBLYAI_MODELS.includes(model)))
    throw new Refusal(400, { error: `speech_models must be among ${ASSEMBLYAI_MODELS.join(', ')}` })
  const { on_no_speech_detected, fallback_language = 'auto' } = language_detection_options ?? {}
  if (on_no_speech_detected === 'fallback' && fallback_language === 'auto')
    throw new Refusal(400, { error: 'on_no_speech_detected needs a specific fallback_language.' })
  const created = `transcript-${transcripts.size}`
  const text = transcribe(upload)
  const { language } = services
  // Only detection fails on a recording without words. Without it, or with a fallback language,
  // the transcript completes with an empty text.
  const isLost = language_detection && !text && on_no_speech_detected !== 'fallback'
  // For "fi", "universal-3-5-pro" alone is not enough, while adding "universal-2" to the list is.
  const isForeign = language_detection && !speech_models.some((model: string) => knows(model, language))
  // Problems with the language don't refuse this request: it is answered as queued, and the lookup
  // reports the error. Without detection, "fixed tested" in German becomes "nonsense nonsense".
  transcripts.set(created, {
    text: language === 'en' || language_detection ? text : text.replaceAll(/\w+/g, 'nonsense'),
    error: isLost
      ? 'language_detection cannot be performed on files with no spoken audio.'
      : isForeign
        ? `No speech model for "${language}" was given.`
        : undefined,
    polls: 0,
  })
  return { body: { id: created, status: 'queued' } }
}
