import { request } from 'undici'
import { ProviderAuthError, ProviderError } from '../http/errors'
import { explainTrouble } from '../http/explainTrouble'
import { gatewayHeaders, openRouterBaseUrl } from './gatewayAddress'
import { openRouterFailureMessage, parseBody } from './gatewayReply'

const REJECTED = 'OpenRouter rejected the API key.'

/** Asks once: these requests answer somebody who waits in front of a dialog. */
export async function openRouterRequest<Answer>(path: '/key' | '/models', apiKey: string): Promise<Answer> {
  const { statusCode, text } = await ask(`${openRouterBaseUrl()}${path}`, apiKey)
  // The list of models is public, so that only the key's own page can refuse it with a 403.
  if (statusCode === 401 || (statusCode === 403 && path === '/key')) throw new ProviderAuthError(REJECTED)
  if (statusCode < 200 || statusCode > 299)
    throw new ProviderError(openRouterFailureMessage(statusCode, text), statusCode)
  const answer = parseBody(text)
  if (!answer) throw new Error('OpenRouter returned an unreadable answer.')
  return answer as Answer
}

async function ask(url: string, apiKey: string): Promise<{ statusCode: number; text: string }> {
  try {
    const headers = gatewayHeaders(apiKey)
    const { statusCode, body } = await request(url, { headers, headersTimeout: 15_000, bodyTimeout: 30_000 })
    return { statusCode, text: await body.text() }
  } catch (error) {
    throw explainTrouble('openrouter', error)
  }
}
