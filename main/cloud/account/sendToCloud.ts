import { fetch } from 'undici'
import { z } from 'zod'
import { ServiceUnreachable } from '../../http/errors'
import { noteServiceTime, serviceTime } from '../../http/serviceTime'
import { quartzMillCloudUrl } from './quartzMillCloudUrl'

export interface CloudRequest {
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** "no-store" for lists that have to be those of this moment. */
  cache?: 'no-store'
  /** How long the whole reply may take. Work that the cloud does first needs more than the usual half a minute. */
  patienceMs?: number
}

const cloudSite = () => ({ connection: { baseUrl: quartzMillCloudUrl() } })

/** Now, by the cloud's clock: on a computer that is an hour ahead, what it lends would be over at once. */
export const cloudTime = () => serviceTime(cloudSite())

const USUAL_PATIENCE_MS = 30_000

/** Nobody answered: the account may be as it was. */
export class CloudUnreachable extends ServiceUnreachable {
  override name = 'CloudUnreachable'

  constructor(options?: ErrorOptions) {
    super('QuartzMill Cloud is unavailable. Check your connection and try again.', options)
  }
}

/** Gives the reply whatever its status, once all of it is here. */
export async function sendToCloud(
  path: string,
  { patienceMs = USUAL_PATIENCE_MS, ...init }: CloudRequest = {},
): Promise<Response> {
  const address = quartzMillCloudUrl(path)
  const signal = AbortSignal.timeout(patienceMs)
  const sentAt = Date.now()
  try {
    // A redirect would carry what is sent elsewhere. Networks with a login page answer with one, too.
    const reply = await fetch(address, { ...init, signal, redirect: 'error' })
    noteServiceTime(cloudSite(), reply.headers.get('date') ?? undefined, sentAt)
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
