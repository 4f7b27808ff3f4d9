import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { WebSocketServer } from 'ws'
import { Interceptions, isMatch, type Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { sendReply } from '../support/site/sendReply'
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
  const interceptions = new Interceptions<AskedRequest>()
  const sockets = new WebSocketServer({ noServer: true })
  const services: SpeechServices = {
    url: '',
    env: {},
    apiKey: 'demo-speech-key',
    voices,
    speak: text => silentMp3(text.length / CHARACTERS_A_SECOND),
    patienceMs: 10_000,
    ...options,
    get listening() {
      return sockets.clients.size
    },
    requests: [],
    asked: matcher => services.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
    hangUp() {
      for (const socket of sockets.clients) socket.terminate()
    },
    async stop() {
      services.hangUp()
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
    },
  }

  function note({ url = '/', headers }: IncomingMessage, method: string, body: Buffer): AskedRequest {
    const { pathname: path, searchParams } = new URL(url, services.url)
    const asked = { method, path, query: Object.fromEntries(searchParams), headers, body }
    services.requests.push(asked)
    return asked
  }

  const server = createServer(async (request, response) => {
    const asked = note(request, request.method ?? 'GET', await buffer(request))
    const reply = await interceptions.reply(asked, () => answer(services, asked))
    if (reply === 'break') response.destroy()
    else sendReply(response, reply)
  })
  server.on('upgrade', async (request, connection, head) => {
    const asked = note(request, 'WS', head)
    const reply = await interceptions.reply(asked, () => greet(services, asked))
    if (reply === 'break' || reply.status) {
      const status = reply === 'break' ? 502 : reply.status
      return void connection.end(`HTTP/1.1 ${status} Refused\r\nconnection: close\r\n\r\n`)
    }
    sockets.handleUpgrade(request, connection, head, socket => {
      if (asked.path === '/v1/listen') listenAsDeepgram(services, socket)
      else listenAsAssemblyAi(isAssemblyAiKey(services, asked), asked.query.speech_model, socket)
    })
  })
  await once(server.listen(0, 'localhost'), 'listening')
  services.url = `http://localhost:${(server.address() as AddressInfo).port}`
  for (const name of ['ELEVENLABS', 'DEEPGRAM', 'ASSEMBLYAI', 'ASSEMBLYAI_STREAMING'])
    services.env[`QUARTZMILL_${name}_URL`] = services.url
  for (const name of ['ELEVENLABS', 'DEEPGRAM', 'ASSEMBLYAI'])
    services.env[`QUARTZMILL_FEATURE_LOCAL_${name}_FALLBACK`] = 'true'
  return services
}

function answer(services: SpeechServices, asked: AskedRequest): Reply {
  return orRefusal(
    () =>
      answerElevenLabs(services, asked) ??
      answerDeepgram(services, asked) ??
      answerAssemblyAi(services, asked) ?? { status: 404, body: { error: 'Not found' } },
  )
}

/** Deepgram refuses at the door; AssemblyAI lets everybody in, and says no afterwards. */
function greet({ apiKey }: SpeechServices, { path, query, headers }: AskedRequest): Reply {
  if (path === '/v3/ws') return {}
  if (path !== '/v1/listen') return { status: 404 }
  if (![`Token ${apiKey}`, `Bearer ${apiKey}`].includes(String(headers.authorization))) return { status: 401 }
  return orRefusal(() => {
    requireDeepgramModel(query)
    return {}
  })
}

function isAssemblyAiKey({ apiKey }: SpeechServices, { headers, query }: AskedRequest): boolean {
  return headers.authorization === apiKey || query.token === apiKey
}

function orRefusal(reply: () => Reply): Reply {
  try {
    return reply()
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { status: error.status, body: error.body }
  }
}
