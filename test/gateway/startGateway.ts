/*
 * Serves a small HTTP interface for language models, with lists of models, key details, embeddings
 * and chat completions. Each request is first noted in a short form, then answered from the
 * current state of the gateway, and the reply is sent whole or as a stream. The three steps share
 * the gateway object, which they read anew for each request, so that a changed key, model list or
 * pace counts from then on.
 */
import type { ServerResponse } from 'node:http'
import type { Reply } from '../support/site/interceptions'
import { sendReply } from '../support/site/sendReply'
import { type ReceivedRequest, serveSite } from '../support/site/serveSite'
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
  const service = { note, answer, send }
  // The options come last, so that they replace the defaults.
  const gateway: Gateway = await serveSite<Gateway, AskedRequest>(service, {
    apiKey: 'sk-or-demo-key',
    models: gatewayModels(),
    scripts: [],
    pace: 'whole',
    affordableTokens: 1_000_000,
    ...options,
  })

  function answer({ method, path, body }: AskedRequest, { headers }: ReceivedRequest): Reply {
    const line = `${method} ${path}`
    // The list of models stands before the check of the key, so it is the one answer that needs
    // none.
    if (line === 'GET /models') return { body: { data: gateway.models } }
    if (headers.authorization !== `Bearer ${gateway.apiKey}`)
      throw gatewayRefusal(401, 'No auth credentials found')
    if (line === 'GET /key') return { body: { data: { label: 'sk-or-...key', usage: 0, limit: null } } }
    if (line === 'POST /embeddings') return embedTexts(gateway, body as { input: string[] })
    if (line !== 'POST /chat/completions') throw gatewayRefusal(404, 'Not Found')
    const chat = body as unknown as ChatBody
    const choice = answerChat(gateway, chat)
    return chat.stream ? streamedReply(choice) : wholeReply(choice)
  }

  function send(response: ServerResponse, reply: Reply): void | Promise<void> {
    // The content type of the reply decides, not the request, so a reply of any other type goes
    // out at once whatever the pace is.
    if (reply.headers?.['content-type'] === 'text/event-stream')
      return sendStream(response, reply, gateway.pace)
    sendReply(response, reply)
  }

  // Callers get the address with the base path, which note takes off again: "/api/v1/models" is
  // answered as "/models".
  gateway.url += BASE_PATH
  return gateway
}

/**
 * An empty body becomes an empty object, so that a GET has a body to read as well. Any other body
 * has to be JSON, or parsing throws.
 */
function note({ method, path, query, body }: ReceivedRequest): AskedRequest {
  return {
    method,
    path: path.replace(BASE_PATH, ''),
    query,
    body: body.length ? JSON.parse(body.toString()) : {},
  }
}
