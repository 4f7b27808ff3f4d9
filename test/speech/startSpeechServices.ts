/*
 * Runs one local server that plays all three speech services, and returns the object that holds
 * their settings. A plain request goes through the answer functions until one gives a reply. For a
 * live session, greet decides on the reply, while connect upgrades the connection and hands the
 * socket to the listener for its path. The addresses in env are filled in once the server is
 * running.
 */
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import type { Reply } from '../support/site/interceptions'
import { serveSite } from '../support/site/serveSite'
import { answerElevenLabs } from './answerElevenLabs'
import { answerAssemblyAi, answerDeepgram, requireDeepgramModel } from './answerTranscription'
import { listenAsAssemblyAi, listenAsDeepgram } from './listenLive'
import { silentMp3 } from './silentMp3'
import type { AskedRequest, SpeechServices } from './speechServices'

const CHARACTERS_A_SECOND = 15

const voices = ['Alba', 'Bruno', 'Carla'].map(name => ({
  voice_id: `voice-${name.toLowerCase()}`,
  name,
  category: 'premade',
  preview_url: null,
}))

/** The speech services on this machine. Everything on the returned object may be changed at any time. */
export async function startSpeechServices(
  options: Partial<Pick<SpeechServices, 'voices' | 'speak'>> = {},
): Promise<SpeechServices> {
  // Opens no port of its own; connect passes it the connections to upgrade.
  const sockets = new WebSocketServer({ noServer: true })
  const service = { note: (received: AskedRequest) => received, answer, connect }
  const services: SpeechServices = await serveSite<SpeechServices, AskedRequest>(service, {
    env: {},
    apiKey: 'demo-speech-key',
    voices,
    // 30 characters make 2 seconds, which silentMp3 rounds up to 77 whole frames.
    speak: text => silentMp3(text.length / CHARACTERS_A_SECOND),
    language: 'en',
    wrongKeyStatus: 401,
    leavesLastOpen: false,
    patienceMs: 10_000,
    ...options,
    get listening() {
      return sockets.clients.size
    },
    hangUp() {
      for (const socket of sockets.clients) socket.terminate()
    },
  })

  function answer(asked: AskedRequest): Reply {
    if (asked.method === 'WS') return greet(services, asked)
    // Only undefined leads on to the next service. A Refusal is thrown and ends the search, so a
    // wrong key for one service is not tried with another.
    return (
      answerElevenLabs(services, asked) ??
      answerDeepgram(services, asked) ??
      answerAssemblyAi(services, asked) ?? { status: 404, body: { error: 'Not found' } }
    )
  }

  function connect(asked: AskedRequest, request: IncomingMessage, connection: Duplex, head: Buffer): void {
    sockets.handleUpgrade(request, connection, head, socket => {
      if (asked.path === '/v1/listen') listenAsDeepgram(services, socket)
      else listenAsAssemblyAi(services, asked, socket)
    })
  }

  const close = services.stop
  // Live sessions are cut off first, since a Node server counts upgraded sockets as open
  // connections and has not closed until they are gone.
  services.stop = () => {
    services.hangUp()
    return close()
  }
  for (const name of ['ELEVENLABS', 'DEEPGRAM', 'ASSEMBLYAI', 'ASSEMBLYAI_STREAMING'])
    services.env[`QUARTZMILL_${name}_URL`] = services.url
  for (const name of ['ELEVENLABS', 'DEEPGRAM', 'ASSEMBLYAI'])
    services.env[`QUARTZMILL_FEATURE_LOCAL_${name}_FALLBACK`] = 'true'
  return services
}

/** Deepgram refuses at the door; AssemblyAI lets everybody in, and says no afterwards. */
function greet({ apiKey }: SpeechServices, { path, query, headers }: AskedRequest): Reply {
  if (path === '/v3/ws') return {}
  if (path !== '/v1/listen') return { status: 404 }
  // A live session may use either scheme, while answerDeepgram takes only "Token". String() turns
  // a missing header into text that can be compared.
  if (![`Token ${apiKey}`, `Bearer ${apiKey}`].includes(String(headers.authorization))) return { status: 401 }
  // Throws a Refusal for a bad combination instead of returning a status.
  requireDeepgramModel(query)
  return {}
}
