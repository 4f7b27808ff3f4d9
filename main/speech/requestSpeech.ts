import { type Dispatcher, request } from 'undici'
import { explainTrouble } from '../http/explainTrouble'
import { noteAccess } from '../http/refusedAccess'
import { readSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'

interface SpeechRequest {
  method?: 'GET' | 'POST'
  /** Beside the one with the key. */
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** The longest wait for the headers, and the longest pause while the body arrives. */
  headersTimeout?: number
  bodyTimeout?: number
}

export interface SpeechReply {
  status: number
  isOk: boolean
  /** The service refused the key, and not just what it was to pay for. */
  isRefused: boolean
  bytes: Buffer
  /** What a failure says of itself; empty where it isn't JSON. */
  failure: Record<string, unknown>
  /** Fails where the reply isn't JSON, such as the page of a login. */
  read<Answer>(): Answer
}

/** How each service wants to be shown the key. */
const KEY_HEADERS = {
  elevenlabs: (apiKey: string) => ({ 'xi-api-key': apiKey }),
  deepgram: (apiKey: string) => ({ authorization: `Token ${apiKey}` }),
  assemblyai: (apiKey: string) => ({ authorization: apiKey }),
}
type SpeechProviderId = keyof typeof KEY_HEADERS

/** Asks once, and reads the whole reply whatever its status. */
export async function requestSpeech(
  providerId: SpeechProviderId,
  url: string,
  apiKey: string,
  { headersTimeout = 15_000, bodyTimeout = 30_000, ...sent }: SpeechRequest = {},
): Promise<SpeechReply> {
  const headers = { accept: 'application/json', ...sent.headers, ...KEY_HEADERS[providerId](apiKey) }
  try {
    const response = await request(url, { ...sent, headers, headersTimeout, bodyTimeout })
    const reply = await readReply(providerId, response)
    if (reply.isOk || reply.isRefused) noteKey(providerId, apiKey, reply.status)
    return reply
  } catch (error) {
    throw explainTrouble(providerId, error)
  }
}

/** A key that is only being tried says nothing about the one that the workspace has. */
function noteKey(providerId: SpeechProviderId, apiKey: string, status: number): void {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (connection && readSecret(connection.id, 'apiKey') === apiKey) noteAccess(connection, providerId, status)
}

async function readReply(
  providerId: SpeechProviderId,
  { statusCode, body }: Dispatcher.ResponseData,
): Promise<SpeechReply> {
  const bytes = Buffer.from(await body.arrayBuffer())
  const isOk = statusCode >= 200 && statusCode < 300
  const failure = isOk ? {} : readFailure(bytes)
  return {
    status: statusCode,
    isOk,
    isRefused: (statusCode === 401 || statusCode === 403) && isAboutKey(failure),
    bytes,
    failure,
    read() {
      try {
        return JSON.parse(bytes.toString('utf8'))
      } catch (error) {
        throw explainTrouble(providerId, error)
      }
    },
  }
}

function readFailure(bytes: Buffer): Record<string, unknown> {
  try {
    return Object(JSON.parse(bytes.toString('utf8')))
  } catch {
    return {}
  }
}

/**
 * ElevenLabs refuses in the same way what a used-up quota, a blocked plan or a key without that right doesn't allow.
 * Only its own words tell these from a wrong key.
 */
function isAboutKey({ detail }: Record<string, unknown>): boolean {
  const { status } = Object(detail)
  return !status || status === 'invalid_api_key'
}
