import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { Interceptions, isMatch, type Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { sendReply } from '../support/site/sendReply'
import { answerChat } from './answerChat'
import { streamedReply, wholeReply } from './chatReplies'
import { embedTexts } from './embedTexts'
import type { AskedRequest, ChatBody, Gateway } from './gateway'
import { gatewayRefusal } from './gatewayRefusal'
import { gatewayModels } from './models'
import { sendStream } from './sendStream'

const BASE_PATH = '/api/v1'

/**
 * A gateway to language models on this machine, whose models say what the scripts have for them. Everything on the
 * returned object may be changed at any time.
 */
export async function startGateway(
  options: Partial<Pick<Gateway, 'scripts' | 'pace' | 'models'>> = {},
): Promise<Gateway> {
  const interceptions = new Interceptions<AskedRequest>()
  const gateway: Gateway = {
    url: '',
    apiKey: 'sk-or-demo-key',
    models: gatewayModels(),
    scripts: [],
    pace: 'whole',
    affordableTokens: 1_000_000,
    ...options,
    requests: [],
    asked: matcher => gateway.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
    async stop() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
    },
  }

  const server = createServer(async (request, response) => {
    const { method = 'GET', url = '/' } = request
    const body = method === 'POST' ? ((await json(request)) as AskedRequest['body']) : {}
    const path = url.replace(BASE_PATH, '')
    const asked: AskedRequest = { method, path, query: {}, body }
    gateway.requests.push(asked)
    const isKnown = request.headers.authorization === `Bearer ${gateway.apiKey}`
    const reply = await interceptions.reply(asked, () => answer(gateway, asked, isKnown))
    if (reply === 'break') return void response.destroy()
    if (reply.headers?.['content-type'] === 'text/event-stream')
      await sendStream(response, reply, gateway.pace)
    else sendReply(response, reply)
  })
  server.listen(0, 'localhost')
  await once(server, 'listening')
  gateway.url = `http://localhost:${(server.address() as AddressInfo).port}${BASE_PATH}`
  return gateway
}

function answer(gateway: Gateway, { method, path, body }: AskedRequest, isKnown: boolean): Reply {
  try {
    const line = `${method} ${path}`
    if (line === 'GET /models') return { body: { data: gateway.models } }
    if (!isKnown) throw gatewayRefusal(401, 'No auth credentials found')
    if (line === 'GET /key') return { body: { data: { label: 'sk-or-...key', usage: 0, limit: null } } }
    if (line === 'POST /embeddings') return embedTexts(gateway, body as { input: string[] })
    if (line !== 'POST /chat/completions') throw gatewayRefusal(404, 'Not Found')
    const chat = body as unknown as ChatBody
    const choice = answerChat(gateway, chat)
    return chat.stream ? streamedReply(choice) : wholeReply(choice)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { status: error.status, body: error.body }
  }
}
