import { fetch } from 'undici'
import { z } from 'zod'
import { quartzMillCloudUrl } from './quartzMillCloudUrl'

export interface CloudRequest {
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** For lists that have to be those of this moment. */
  cache?: 'no-store'
}

/** Nobody answered: the account may be as it was. */
export class CloudUnreachable extends Error {
  override name = 'CloudUnreachable'

  constructor(options?: ErrorOptions) {
    super('QuartzMill Cloud is unavailable. Check your connection and try again.', options)
  }
}

/** Gives the reply whatever its status, once all of it is here. */
export async function sendToCloud(path: string, init: CloudRequest = {}): Promise<Response> {
  const address = quartzMillCloudUrl(path)
  try {
    // A redirect would carry what is sent elsewhere. Networks with a login page answer with one, too.
    const reply = await fetch(address, { ...init, redirect: 'error' })
    const body = await reply.arrayBuffer()
    const headers = [...reply.headers].filter(([name]) => name !== 'content-encoding')
    return new Response(body.byteLength > 0 ? body : null, { status: reply.status, headers })
  } catch (cause) {
    throw new CloudUnreachable({ cause })
  }
}

const failureSchema = z.object({ error: z.object({ message: z.string().min(1) }) })

/** What the cloud said of a failure, or the caller's own words. */
export async function responseError(response: Response, fallback: string): Promise<Error> {
  const told = failureSchema.safeParse(await response.json().catch(() => undefined))
  return new Error(told.data?.error.message ?? fallback)
}
