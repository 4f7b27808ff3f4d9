import { type Dispatcher, request } from 'undici'
import { ProviderError, tookTooLong } from '../http/errors'
import { explainTrouble } from '../http/explainTrouble'
import { noteAccess } from '../http/refusedAccess'
import { sleep } from '../http/sleep'
import { uploadMs } from '../http/uploadMs'
import { awaitSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'

interface SpeechRequest {
  method?: 'GET' | 'POST'
  /** Headers beside the one that carries the key. */
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** The longest wait for the reply's headers once the request's body was sent, in milliseconds. */
  headersTimeout?: number
  /** The longest pause while the reply's body arrives, in milliseconds. */
  bodyTimeout?: number
  /** Sends the request again if the service is overloaded or can't be reached for a moment. */
  isRepeated?: boolean
}

export interface SpeechReply {
  status: number
  isOk: boolean
  /** The service doesn't accept the key at all. A used-up quota or a missing right is no refusal. */
  isRefused: boolean
  bytes: Buffer
  /** The service's own explanation of a failure. */
  reason?: string
  /** Parses the reply as JSON. Fails if it is something else, such as the login page of a network. */
  read<Answer>(): Answer
}

type Failure = Record<string, unknown>

/** By service: the header that carries the key, where a failure is explained, and how a wrong key is recognised. */
const SERVICES = {
  elevenlabs: {
    keyHeader: (apiKey: string) => ({ 'xi-api-key': apiKey }),
    reason: ({ detail }: Failure) => (typeof detail === 'string' ? detail : Object(detail).message),
    refusesKey({ detail }: Failure) {
      const { type, status } = Object(detail)
      return type === 'authentication_error' || status === 'invalid_api_key'
    },
  },
  deepgram: {
    keyHeader: (apiKey: string) => ({ authorization: `Token ${apiKey}` }),
    reason: ({ err_msg, message }: Failure) => err_msg || message,
    refusesKey: ({ err_code }: Failure) => err_code === 'INVALID_AUTH',
  },
  assemblyai: {
    keyHeader: (apiKey: string) => ({ authorization: apiKey }),
    reason: ({ error }: Failure) => error,
    refusesKey: (_: Failure, status: number) => isForbidden(status),
  },
}
type SpeechProviderId = keyof typeof SERVICES

const REPEAT_AFTER_MS = [1000, 4000, 10_000]

/** Returns the whole reply whatever its status. Fails only if there is none. */
export async function requestSpeech(
  providerId: SpeechProviderId,
  url: string,
  apiKey: string,
  { isRepeated, ...sent }: SpeechRequest = {},
): Promise<SpeechReply> {
  const ask = () => requestOnce(providerId, url, apiKey, sent)
  try {
    for (const pauseMs of isRepeated ? REPEAT_AFTER_MS : []) {
      const reply = await ask().catch(error => {
        // Sending a recording that was too slow to send would take as long again.
        if (sent.body && tookTooLong(error)) throw error
      })
      if (reply && reply.status !== 429 && reply.status < 500) return reply
      await sleep(pauseMs)
    }
    return await ask()
  } catch (error) {
    throw explainTrouble(providerId, error)
  }
}

async function requestOnce(
  providerId: SpeechProviderId,
  url: string,
  apiKey: string,
  { headersTimeout = 15_000, bodyTimeout = 30_000, ...sent }: SpeechRequest,
): Promise<SpeechReply> {
  const headers = { accept: 'application/json', ...sent.headers, ...SERVICES[providerId].keyHeader(apiKey) }
  const timeouts = { headersTimeout: headersTimeout + uploadMs(sent.body), bodyTimeout }
  const reply = await readReply(providerId, await request(url, { ...sent, headers, ...timeouts }))
  if (reply.isOk || reply.isRefused) await noteKey(providerId, apiKey, reply)
  return reply
}

/**
 * Notes whether the service accepts the workspace's stored key. A key that is only being tried in the settings is
 * passed over.
 */
async function noteKey(
  providerId: SpeechProviderId,
  apiKey: string,
  { isRefused, status }: SpeechReply,
): Promise<void> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (!connection) return
  // If the stored key can't be read now, it isn't the one that was just used.
  const storedKey = await awaitSecret(connection.id, 'apiKey').catch(() => undefined)
  if (storedKey === apiKey) noteAccess(connection, providerId, isRefused ? 401 : status)
}

async function readReply(
  providerId: SpeechProviderId,
  { statusCode, body }: Dispatcher.ResponseData,
): Promise<SpeechReply> {
  const bytes = Buffer.from(await body.arrayBuffer())
  const isOk = statusCode >= 200 && statusCode < 300
  const failure = isOk ? {} : readFailure(bytes)
  const service = SERVICES[providerId]
  const reason = service.reason(failure)
  return {
    status: statusCode,
    isOk,
    // A status 401 or 403 with an explanation means a used-up quota, or a key that lacks this right.
    isRefused: !isOk && (service.refusesKey(failure, statusCode) || (isForbidden(statusCode) && !reason)),
    bytes,
    reason: reason ? String(reason) : undefined,
    read() {
      try {
        return JSON.parse(bytes.toString('utf8'))
      } catch (error) {
        throw explainTrouble(providerId, error)
      }
    },
  }
}

/** Fails if the request did, with the sentence that the user reads: `rejected` if the service refused the key. */
export function requireOk(
  reply: SpeechReply,
  rejected: string,
  formatError: (failed: SpeechReply) => string,
): void {
  if (reply.isRefused) throw new Error(rejected)
  if (!reply.isOk) throw new ProviderError(formatError(reply), reply.status)
}

export function isForbidden(status: number): boolean {
  return status === 401 || status === 403
}

function readFailure(bytes: Buffer): Failure {
  try {
    return Object(JSON.parse(bytes.toString('utf8')))
  } catch {
    return {}
  }
}
