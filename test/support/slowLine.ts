import type * as Undici from 'undici'
import { vi } from 'vitest'
import type { AskedRequest, Reply } from './site/interceptions'

/** How much faster than in life everything goes, since nobody wants to wait for minutes in a test. */
const TIMES_FASTER = 50
const RECORDING_BYTES = 1_000_000

/** Stands in for "undici", and waits for the answer to a recording as long as it is told, only so much faster. */
export async function hastyUndici(): Promise<typeof Undici> {
  const undici = await vi.importActual<typeof Undici>('undici')
  const request = (url: string, options: { headersTimeout: number; body?: string | Uint8Array }) => {
    const isRecording = options.body && options.body.length > RECORDING_BYTES
    const headersTimeout = options.headersTimeout / (isRecording ? TIMES_FASTER : 1)
    return undici.request(url, { ...options, headersTimeout })
  }
  return { ...undici, request: request as typeof undici.request }
}

/** Answers as late as over a home line, only so much faster. On this machine, recordings would arrive at once. */
export function slowLine<Asked extends AskedRequest & { body: unknown }>(kbitPerSecond: number) {
  return async ({ body }: Asked, answer: () => Reply): Promise<Reply> => {
    const { length } = Buffer.isBuffer(body) ? body : JSON.stringify(body)
    await new Promise(resolve => setTimeout(resolve, (length * 8) / kbitPerSecond / TIMES_FASTER))
    return answer()
  }
}
