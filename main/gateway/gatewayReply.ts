import { ProviderError } from '../http/errors'

interface ErrorBody {
  error?: { message?: unknown; code?: unknown }
}

/** The gateway's own sentence, if it gave one that can be read. */
export function openRouterFailureMessage(statusCode: number, bodyText: string): string {
  return errorOf(parseBody(bodyText))?.message ?? `OpenRouter request failed with HTTP ${statusCode}.`
}

/** Nothing for a text that is no JSON. */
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

function errorOf(body: unknown): ProviderError | undefined {
  const { message, code } = (body as ErrorBody | null | undefined)?.error ?? {}
  if (typeof message !== 'string' || !message) return undefined
  return new ProviderError(message, Number(code) || 502)
}
