import { shortenText } from '../../shared/text/shortenText'
import { ProviderError } from '../http/errors'

interface ErrorBody {
  error?: { message?: unknown; code?: unknown; metadata?: { raw?: unknown; provider_name?: unknown } | null }
}

/** The gateway's own message whenever a model's maker refuses. What the maker said stands beside it. */
const MAKER_FAILED = 'Provider returned error'
/** The ellipsis that ends a shortened text makes it 300 characters. */
const LONGEST_MAKER_WORDS = 299

/** The gateway's own sentence, if it gave one that can be read. */
export function openRouterFailureMessage(statusCode: number, bodyText: string): string {
  return errorOf(parseBody(bodyText))?.message ?? `OpenRouter request failed with HTTP ${statusCode}.`
}

/** What the text holds as JSON, or nothing where it is no JSON. */
export function parseBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The gateway may find out only after a good status that a model fails. */
export function refuseErrorBody(body: unknown): void {
  const error = errorOf(body)
  if (error) throw error
}

/** An answer was held back because of what it says. Asking again would end alike. */
export class AnswerFiltered extends ProviderError {
  override name = 'AnswerFiltered'

  constructor(message = "The model's answer was held back by a content filter.") {
    super(message, 403)
  }
}

export function brokenOff(reason?: string): ProviderError {
  return new ProviderError(reason || 'The model broke off in the middle of its answer.', 502)
}

function errorOf(body: unknown): ProviderError | undefined {
  const { message, code, metadata } = (body as ErrorBody | null | undefined)?.error ?? {}
  if (typeof message !== 'string' || !message) return undefined
  const status = Number(code) || 502
  const words = message === MAKER_FAILED ? makerWords(metadata?.raw) : undefined
  if (!words) return new ProviderError(message, status)
  const maker = metadata?.provider_name
  const text = typeof maker === 'string' && maker ? `${maker}: ${words}` : words
  return new ProviderError(shortenText(text, LONGEST_MAKER_WORDS), status)
}

/** What a model's maker said: a sentence, or one within an answer of its own. Web pages say nothing to anybody. */
function makerWords(raw: unknown): string | undefined {
  if (Array.isArray(raw)) return makerWords(raw[0])
  if (typeof raw === 'object' && raw) {
    const { error, message, detail } = raw as Record<string, unknown>
    return makerWords(error) ?? makerWords(message) ?? makerWords(detail)
  }
  if (typeof raw !== 'string') return undefined
  const parsed = parseBody(raw)
  if (typeof parsed === 'object' && parsed) return makerWords(parsed)
  const text = raw.trim().replace(/\s+/g, ' ')
  return text && !text.startsWith('<') ? text : undefined
}
