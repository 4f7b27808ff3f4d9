import { type Dispatcher, request } from 'undici'
import { explainTrouble } from '../../http/explainTrouble'

interface SpeechRequest {
  method?: 'GET' | 'POST'
  headers: Record<string, string>
  body?: string | Uint8Array
  /** The longest wait for the headers, and the longest pause while the body arrives. */
  headersTimeout?: number
  bodyTimeout?: number
}

export interface SpeechReply {
  status: number
  isOk: boolean
  /** The service refused the key. */
  isRefused: boolean
  bytes: Buffer
  /** What a failure says of itself; empty where it isn't JSON. */
  failure: Record<string, unknown>
  /** Fails where the reply isn't JSON, such as the page of a login. */
  read<Answer>(): Answer
}

type SpeechProviderId = 'elevenlabs' | 'deepgram' | 'assemblyai'

/** Asks once, and reads the whole reply whatever its status. */
export async function requestSpeech(
  providerId: SpeechProviderId,
  url: string,
  { headersTimeout = 15_000, bodyTimeout = 30_000, ...sent }: SpeechRequest,
): Promise<SpeechReply> {
  try {
    const response = await request(url, { ...sent, headersTimeout, bodyTimeout })
    return await readReply(providerId, response)
  } catch (error) {
    throw explainTrouble(providerId, error)
  }
}

async function readReply(
  providerId: SpeechProviderId,
  { statusCode, body }: Dispatcher.ResponseData,
): Promise<SpeechReply> {
  const bytes = Buffer.from(await body.arrayBuffer())
  return {
    status: statusCode,
    isOk: statusCode >= 200 && statusCode < 300,
    isRefused: statusCode === 401 || statusCode === 403,
    bytes,
    get failure() {
      try {
        return Object(JSON.parse(bytes.toString('utf8')))
      } catch {
        return {}
      }
    },
    read() {
      try {
        return JSON.parse(bytes.toString('utf8'))
      } catch (error) {
        throw explainTrouble(providerId, error)
      }
    },
  }
}
