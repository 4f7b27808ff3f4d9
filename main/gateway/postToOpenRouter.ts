import { request } from 'undici'
import { SyncCancelled } from '../http/errors'
import { explainTrouble } from '../http/explainTrouble'
import { providerResponseJson } from '../http/providerReply'
import { noteAccess } from '../http/refusedAccess'
import { type RetryOptions, retryProviderRequest } from '../http/retryProviderRequest'
import { uploadMs } from '../http/uploadMs'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { openRouterBaseUrl, postHeaders } from './gatewayAddress'
import { brokenOff, openRouterFailureMessage, parseBody, refuseErrorBody } from './gatewayReply'

interface GatewayPost<Answer> extends Pick<RetryOptions, 'isLarge' | 'onBusy'> {
  path: '/chat/completions' | '/embeddings'
  body: object
  /** The longest pause while the answer arrives. */
  pauseMs: number
  signal?: AbortSignal
  /** For an answer that is read as it arrives, as a stream of events. */
  stream?: {
    read: (body: AsyncIterable<Uint8Array>) => Promise<Answer>
    /** False once something was passed on that would come twice. */
    mayRepeat: () => boolean
  }
}

export async function postToOpenRouter<Answer>(apiKey: string, post: GatewayPost<Answer>): Promise<Answer> {
  const { path, pauseMs, isLarge, signal, onBusy, stream } = post
  const url = openRouterBaseUrl() + path
  const headers = postHeaders(apiKey, stream && 'text/event-stream')
  const body = JSON.stringify(post.body)
  const requestOnce = async () => {
    const timeouts = { headersTimeout: 30_000 + uploadMs(body), bodyTimeout: pauseMs }
    const response = await request(url, { method: 'POST', headers, body, signal, ...timeouts })
    const reply = providerResponseJson(response)
    const connection = findConnectionForActiveWorkspace('openrouter')
    if (connection) noteAccess(connection, 'openrouter', reply.statusCode)
    const readWhole = async () => {
      const text = (await reply.bodyText?.()) ?? ''
      // The gateway gives a good status early and keeps the connection open with blanks. What comes after them may be
      // the answer, a failure or nothing.
      if (!text.trim()) throw brokenOff()
      const answer = parseBody(text) ?? {}
      refuseErrorBody(answer)
      return answer
    }
    return { ...reply, json: stream ? () => stream.read(response.body) : readWhole }
  }
  try {
    const answer = await retryProviderRequest<Answer>(requestOnce, {
      authErrorMessage: 'OpenRouter rejected the saved API key. Reconnect and try again.',
      failureMessage: openRouterFailureMessage,
      isLarge,
      mayRepeat: stream?.mayRepeat,
      onBusy,
      signal,
    })
    signal?.throwIfAborted()
    return answer as Answer
  } catch (error) {
    throw signal?.aborted ? new SyncCancelled({ cause: error }) : explainTrouble('openrouter', error)
  }
}
