/*
 * Offers the speech services of the account to its desktops: voices, spoken text, transcripts of
 * clips, and sessions for live transcription. Nearly all routes go through requireSpeech, which
 * wants a device, a known workspace and configured services, in that order. Those that cost money
 * are wrapped in paidOnce, which keeps replies in cloud.paid.
 */
import { randomUUID } from 'node:crypto'
import { requireDeepgramModel, transcribe } from '../speech/answerTranscription'
import type { SpeechServices } from '../speech/speechServices'
import type { AskedRequest, Cloud, Route, Routes } from './cloud'
import { refuse } from './refusals'
import { requireDevice } from './sessions'

const AT_ONCE = { operation: 'requests', period: 'minute', unit: 'request', limitAmount: '60' }

/** Refuses whoever may not use the speech services, or names no workspace of the account. */
function requireSpeech(cloud: Cloud, asked: AskedRequest, localId: string | undefined): SpeechServices {
  requireDevice(cloud, asked)
  // Desktops name a workspace by their own local id, not the cloud's. An undefined one matches
  // none and gets 404.
  if (!cloud.setup.workspaces().some(workspace => workspace.localId === localId))
    throw refuse(404, 'workspace_missing', "This workspace isn't in QuartzMill Cloud.")
  if (!cloud.speech) throw refuse(503, 'unavailable', 'Your company has no speech services here.')
  return cloud.speech
}

/** What costs money is asked for under a key: whoever shows a known one gets its first answer, and pays once. */
const paidOnce =
  (answer: Route): Route =>
  async (cloud, asked) => {
    // All paid routes share one map, so a key must belong to a single request: used again on
    // another route, it would bring back the first route's reply.
    const key = asked.headers['idempotency-key']
    if (!key) throw refuse(400, 'invalid_request', 'The idempotency key is missing.')
    // A refusal is thrown before anything is stored, so the same key can be tried again once the
    // cause is gone.
    const reply = cloud.paid.get(String(key)) ?? (await answer(cloud, asked))
    cloud.paid.set(String(key), reply)
    return reply
  }

const clip = paidOnce((cloud, asked) => {
  requireSpeech(cloud, asked, asked.query.workspaceLocalId)
  // Takes whole milliseconds only: 1500 passes, while 1.5, -3 and a missing value don't.
  if (!/^\d+$/.test(asked.query.durationMs ?? ''))
    throw refuse(400, 'invalid_request', 'The duration of the clip is missing.')
  // The quantity stays text, just as the query brought it.
  const usage = { reservationId: randomUUID(), quantity: asked.query.durationMs, unit: 'millisecond' }
  return { body: { text: transcribe(asked.body), usage } }
})

/**
 * Makes the route for one provider; the two differ in the provider's name and in how the token is
 * to be shown.
 */
function session(providerId: string, authScheme: string) {
  return paidOnce((cloud, asked) => {
    const { workspaceLocalId, model, maxDurationMs } = JSON.parse(asked.body.toString())
    const speech = requireSpeech(cloud, asked, workspaceLocalId)
    // Replacing the first http by ws also serves secure addresses, as https becomes wss. The grant
    // lasts 60 seconds, whatever maxDurationMs says.
    const granted = {
      id: randomUUID(),
      providerId,
      accessToken: speech.apiKey,
      expiresAt: new Date(Date.now() + 60_000).toISOString(),
      websocketUrl: speech.url.replace('http', 'ws'),
      authScheme,
      model,
      maxDurationMs,
    }
    return { status: 201, body: { session: granted } }
  })
}

export const speechRoutes: Routes = {
  'GET /api/v1/managed-services/capabilities'(cloud, asked) {
    requireDevice(cloud, asked)
    const localId = asked.query.workspaceLocalId
    // Looks the workspace up itself, because requireSpeech would answer 503 without speech
    // services, where this route lists each provider as unavailable.
    const workspace = cloud.setup.workspaces().find(known => known.localId === localId)
    if (!workspace) throw refuse(404, 'workspace_missing', "This workspace isn't in QuartzMill Cloud.")
    const capabilities = ['elevenlabs', 'deepgram', 'assemblyai'].map(providerId =>
      cloud.speech
        ? { providerId, available: true, quotas: [AT_ONCE] }
        : { providerId, available: false, reason: 'not_configured', quotas: [] },
    )
    return { body: { workspace: { localId, name: workspace.name }, capabilities } }
  },

  'GET /api/v1/managed-services/elevenlabs/voices'(cloud, asked) {
    const { voices } = requireSpeech(cloud, asked, asked.query.workspaceLocalId)
    // The voices lose their other fields, and voice_id becomes id.
    return { body: { voices: voices.map(({ voice_id: id, name, category }) => ({ id, name, category })) } }
  },

  'POST /api/v1/managed-services/elevenlabs/speech': paidOnce((cloud, asked) => {
    const { workspaceLocalId, text, voiceId } = JSON.parse(asked.body.toString())
    const { voices, speak } = requireSpeech(cloud, asked, workspaceLocalId)
    // Checked inside paidOnce, so an unknown voice leaves no reply under the key.
    if (!voices.some(({ voice_id }) => voice_id === voiceId))
      throw refuse(404, 'voice_missing', 'This voice is unknown.')
    const headers = { 'content-type': 'audio/mpeg; rate=44100' }
    return { headers, body: speak(text) }
  }),

  'POST /api/v1/managed-services/transcription/deepgram'(cloud, asked) {
    // Stands outside paidOnce, so the model is looked at even when the key is known.
    requireDeepgramModel(asked.query)
    return clip(cloud, asked)
  },
  'POST /api/v1/managed-services/transcription/assemblyai': clip,
  'POST /api/v1/managed-services/transcription/deepgram/sessions': session('deepgram', 'Bearer'),
  'POST /api/v1/managed-services/transcription/assemblyai/sessions': session('assemblyai', 'Query'),

  'POST /api/v1/managed-services/transcription/sessions/{session}/complete'(cloud, asked) {
    // Needs a device but no key, and changes nothing in the cloud.
    requireDevice(cloud, asked)
    return { body: {} }
  },
}
