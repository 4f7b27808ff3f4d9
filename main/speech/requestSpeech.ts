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
  /** Beside the one with the key. */
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** The longest wait for the headers once the body has left, and the longest pause while the answer arrives. */
  headersTimeout?: number
  bodyTimeout?: number
  /** For what a hiccup of the service must not cost. */
  isRepeated?: boolean
}

export interface SpeechReply {
  status: number
  isOk: boolean
  /** The service refused the key, and not just what it was to pay for. */
  isRefused: boolean
  bytes: Buffer
  /** What the service says of a failure. */
  reason?: string
  /** Fails where the reply isn't JSON, such as the page of a login. */
  read<Answer>(): Answer
}

type Failure = Record<string, unknown>

/** How each service wants to be shown the key, how it explains a failure, and how it says that the key is wrong. */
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

/** Reads the whole reply whatever its status. */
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
        // A recording would take as long again.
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

/** A key that is only being tried says nothing about the one that the workspace has. */
async function noteKey(
  providerId: SpeechProviderId,
  apiKey: string,
  { isRefused, status }: SpeechReply,
): Promise<void> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (!connection) return
  // One that can't be read now isn't the one that was used.
  const known = await awaitSecret(connection.id, 'apiKey').catch(() => undefined)
  if (known === apiKey) noteAccess(connection, providerId, isRefused ? 401 : status)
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
    // With a reason, it is a used-up quota, or a key without that right.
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

/** Fails with what the user reads: `rejected` for a refused key, else the service's own reason, or what has failed. */
export function requireOk(
  { isOk, isRefused, reason, status }: SpeechReply,
  rejected: string,
  failed: string,
): void {
  if (isRefused) throw new Error(rejected)
  if (!isOk) throw new ProviderError(reason || `${failed} with HTTP ${status}.`, status)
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
