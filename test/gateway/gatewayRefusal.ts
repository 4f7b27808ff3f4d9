import { Refusal } from '../support/site/Refusal'

export const errorBody = (code: number, message: string) => ({ error: { code, message } })

export function gatewayRefusal(status: number, message: string): Refusal {
  return new Refusal(status, errorBody(status, message))
}

/** When a model's maker refuses, the gateway says nothing more than that, and sends the maker's answer along. */
export function makerRefusal(status: number, maker: string, message: string): Refusal {
  const raw = JSON.stringify({ type: 'error', error: { type: 'invalid_request_error', message } })
  const { error } = errorBody(status, 'Provider returned error')
  return new Refusal(status, { error: { ...error, metadata: { raw, provider_name: maker } } })
}
