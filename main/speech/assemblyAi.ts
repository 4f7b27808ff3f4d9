/*
 * Tests AssemblyAI keys and turns recordings into text. A transcription takes three steps that
 * depend on each other: the upload yields an address, the address is handed in for a transcript
 * id, and the id is polled until the text is there. Requests go through requestSpeech, and the
 * three steps ask it to repeat them after passing trouble, while the key test is sent once.
 */
import { defaultAssemblyAiModelId } from '../../shared/standups/transcription'
import { ProviderError, ServiceUnreachable } from '../http/errors'
import { sleep } from '../http/sleep'
import { assemblyAiBaseUrl } from './addresses'
import { requestSpeech, requireOk, type SpeechReply } from './requestSpeech'
import type { SpeechAccount } from './speechConnection'

/**
 * With a pause of 2 seconds after each unfinished poll, 60 polls wait 120 seconds in total, plus
 * the time that the requests take.
 */
const MAX_POLLS = 60
const POLL_INTERVAL_MS = 2000

/** The model that knows the most languages. */
const EVERY_LANGUAGE = 'universal-2'

const REJECTED = 'AssemblyAI rejected the saved API key. Reconnect and try again.'

export async function testAssemblyAiConnection({ apiKey }: { apiKey: string }): Promise<SpeechAccount> {
  // Listing a single transcript proves the key without creating anything in the account.
  const reply = await requestSpeech('assemblyai', `${assemblyAiBaseUrl()}/v2/transcript?limit=1`, apiKey)
  requireOk(reply, 'AssemblyAI rejected the API key.', failed => formatAssemblyAiError('request', failed))
  // The content is not needed, but reading it throws if the reply isn't JSON. Otherwise a
  // network's login page with status 200 would pass for a working key.
  reply.read()
  return { accountLabel: 'AssemblyAI' }
}

/** Uploads the recording, asks for its transcript, and waits until that is written. */
export async function transcribeAssemblyAiClip(
  apiKey: string,
  { audio, model }: { audio: Uint8Array; model?: string },
): Promise<{ text: string }> {
  const uploaded = await uploadAudio(apiKey, audio)
  return { text: await pollTranscript(apiKey, await createTranscript(apiKey, uploaded, model)) }
}

async function uploadAudio(apiKey: string, audio: Uint8Array): Promise<string> {
  const reply = await requestSpeech('assemblyai', `${assemblyAiBaseUrl()}/v2/upload`, apiKey, {
    method: 'POST',
    headers: { 'content-type': 'application/octet-stream' },
    body: audio,
    headersTimeout: 30_000,
    bodyTimeout: 120_000,
    isRepeated: true,
  })
  requireOk(reply, REJECTED, failed => formatAssemblyAiError('upload', failed))
  const { upload_url, error } = reply.read<{ upload_url?: string; error?: string }>()
  // A successful status without an address still counts as a failure, since the next step has
  // nothing to work on.
  if (!upload_url) throw new Error(error || 'AssemblyAI upload returned no URL.')
  return upload_url
}

async function createTranscript(apiKey: string, audioUrl: string, model?: string): Promise<string> {
  const reply = await requestSpeech('assemblyai', `${assemblyAiBaseUrl()}/v2/transcript`, apiKey, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      audio_url: audioUrl,
      // The second model takes over if the first doesn't know the language.
      speech_models: [...new Set([normalizeSpeechModel(model), EVERY_LANGUAGE])],
      // Without detection, every language is taken for English. The fallback is for recordings without any speech.
      language_detection: true,
      language_detection_options: { on_no_speech_detected: 'fallback', fallback_language: 'en' },
    }),
    headersTimeout: 30_000,
    bodyTimeout: 60_000,
    isRepeated: true,
  })
  if (reply.isRefused) throw new Error(REJECTED)
  // Handled here and not by requireOk, so that the message carries the raw body. A status 400 with
  // a blank body ends in "HTTP 400: empty response body".
  if (!reply.isOk) {
    const detail = reply.bytes.toString('utf8').trim() || 'empty response body'
    throw new ProviderError(
      `AssemblyAI transcript request failed with HTTP ${reply.status}: ${detail}`,
      reply.status,
    )
  }
  const { id } = reply.read<{ id?: string }>()
  if (!id) throw new Error('AssemblyAI did not return a transcript id.')
  return id
}

async function pollTranscript(apiKey: string, id: string): Promise<string> {
  const url = `${assemblyAiBaseUrl()}/v2/transcript/${encodeURIComponent(id)}`
  for (let poll = 0; poll < MAX_POLLS; poll += 1) {
    const reply = await requestSpeech('assemblyai', url, apiKey, { isRepeated: true })
    requireOk(reply, REJECTED, failed => formatAssemblyAiError('polling', failed))
    const { status, text, error } = reply.read<{ status?: string; text?: string; error?: string }>()
    // A finished transcript without text gives an empty string: silence is a result, not a
    // failure.
    if (status === 'completed') return text?.trim() ?? ''
    if (status === 'error') throw new Error(error || 'AssemblyAI transcription failed.')
    // Any other status, such as "processing", means waiting for the next round.
    await sleep(POLL_INTERVAL_MS)
  }
  throw new ServiceUnreachable('AssemblyAI transcription timed out.')
}

function formatAssemblyAiError(step: string, { reason, status }: SpeechReply): string {
  return reason ?? `AssemblyAI ${step} failed with HTTP ${status}.`
}

/** Replaces names that the models had earlier. Teams may still be stored with them. */
function normalizeSpeechModel(model: string | undefined): string {
  // An absent or empty model gets the default, just as "best" does. "nano" becomes "universal-2",
  // which the Set in createTranscript then merges with the second model, so that one entry is
  // sent. Names not listed here pass unchanged.
  if (!model || model === 'best') return defaultAssemblyAiModelId
  return model === 'universal' || model === 'nano' ? EVERY_LANGUAGE : model
}
