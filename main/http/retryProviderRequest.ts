import { backgroundSignal } from './background'
import { AnswerLost, ProviderAuthError, ProviderError, SyncCancelled, tookTooLong } from './errors'
import type { ProviderReply } from './providerReply'
import { retryDelayMs } from './retryDelay'
import { sleep } from './sleep'

const MAX_RETRIES = 3
/** The longest wait for a person. A service whose hourly budget is spent may ask for an hour, which only a sync has. */
const LONGEST_WAIT_MS = 60_000

export interface RetryOptions {
  /** What the user reads when the provider refuses the credentials. */
  authErrorMessage: string
  /** `location` is where a redirect leads, which is never followed. */
  failureMessage: (statusCode: number, bodyText: string, location?: string) => string
  /** The answer's body says nothing of interest and is not read. */
  emptyResponse?: boolean
  /** The request takes long to send, so it isn't repeated when it ran out of time. */
  isLarge?: boolean
  /**
   * For what must not happen twice, such as a comment: it is sent again only when it surely did not arrive.
   * Once the provider has said yes it has succeeded, even if the answer can't be read; it then yields no value.
   */
  sendOnce?: boolean
  /** A 403 refuses the credentials too. Usually it is about what was asked for, and the provider says why. */
  isAboutCredentials?: boolean
  /** False where a repetition would fail alike, or pass on again what the caller already has. */
  mayRepeat?: (error: unknown) => boolean
  /** Called with the wait that a busy provider asks for, and without one when it is asked again. */
  onBusy?: (waitMs?: number) => void
  signal?: AbortSignal
  /** Comes before each attempt. Its failure is final. */
  prepare?: () => Promise<void>
}

type Outcome<Answer> =
  | { answer: Answer | undefined }
  | { error: unknown; mayRetry: boolean; statusCode?: number; retryAfter?: string }

/** Sends until an answer can be used, four times at most. An answer without content yields no value. */
export async function retryProviderRequest<Answer>(
  requestOnce: () => Promise<ProviderReply>,
  options: RetryOptions,
): Promise<Answer | undefined> {
  for (let attempt = 0; ; attempt += 1) {
    if (options.signal?.aborted) throw new SyncCancelled()
    await options.prepare?.()
    const outcome = await tryOnce<Answer>(requestOnce, options)
    if ('answer' in outcome) return outcome.answer
    if (!outcome.mayRetry || attempt === MAX_RETRIES || options.mayRepeat?.(outcome.error) === false)
      throw outcome.error
    const delay = retryDelayMs(attempt, outcome.statusCode, outcome.retryAfter)
    if (delay > LONGEST_WAIT_MS && !backgroundSignal()) throw busyFor(delay, outcome.error)
    const isBusy = outcome.statusCode === 429
    if (isBusy) options.onBusy?.(delay)
    await sleep(delay, options.signal)
    if (isBusy && !options.signal?.aborted) options.onBusy?.()
  }
}

function busyFor(delayMs: number, cause: unknown): Error {
  const minutes = Math.ceil(delayMs / 60_000)
  const { message } = cause as Error
  return new ProviderError(`${message} Try again in ${minutes} minutes.`, 429)
}

async function tryOnce<Answer>(
  requestOnce: () => Promise<ProviderReply>,
  options: RetryOptions,
): Promise<Outcome<Answer>> {
  try {
    const reply = await requestOnce()
    const { statusCode, isRefused = statusCode === 401, retryAfter, location } = reply
    if (isRefused || (options.isAboutCredentials && statusCode === 403)) {
      reply.discard?.()
      return { error: new ProviderAuthError(options.authErrorMessage), mayRetry: false }
    }
    if (statusCode >= 200 && statusCode < 300) {
      return { answer: (await readAnswer(reply, options)) as Answer | undefined }
    }
    const text = (await reply.bodyText?.()) ?? ''
    const error = new ProviderError(options.failureMessage(statusCode, text, location), statusCode)
    // A gateway that gave up waiting for the provider doesn't know either whether the request arrived.
    if (options.sendOnce && [502, 504].includes(statusCode))
      return { error: new AnswerLost(error.message, { cause: error }), mayRetry: false }
    const mayRetry = options.sendOnce ? statusCode === 429 : shouldRetryStatus(statusCode)
    return { error, mayRetry, statusCode, retryAfter }
  } catch (error) {
    if (options.signal?.aborted) return { error: new SyncCancelled({ cause: error }), mayRetry: false }
    if (options.isLarge && tookTooLong(error)) return { error, mayRetry: false }
    if (!options.sendOnce) return { error, mayRetry: !isPermanentProviderError(error) }
    if (neverConnected(error)) return { error, mayRetry: true }
    return { error: new AnswerLost(String(error), { cause: error }), mayRetry: false }
  }
}

async function readAnswer(reply: ProviderReply, { emptyResponse, sendOnce }: RetryOptions): Promise<unknown> {
  if (emptyResponse || reply.statusCode === 204) return reply.discard?.()
  return sendOnce ? reply.json().catch(() => undefined) : reply.json()
}

function shouldRetryStatus(statusCode: number): boolean {
  return [408, 409, 425, 429].includes(statusCode) || statusCode >= 500
}

function isPermanentProviderError(error: unknown): boolean {
  if (error instanceof ProviderError) return !shouldRetryStatus(error.status)
  return error instanceof ProviderAuthError || (error instanceof Error && error.name === 'AbortError')
}

/** True when the failure came before anything could be sent. */
function neverConnected(error: unknown): boolean {
  if (error instanceof AggregateError) return error.errors.every(neverConnected)
  const { code, syscall } = error as NodeJS.ErrnoException
  return code === 'UND_ERR_CONNECT_TIMEOUT' || syscall === 'connect' || syscall === 'getaddrinfo'
}
