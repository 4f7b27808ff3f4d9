import { Refusal } from '../support/site/Refusal'

export const errorBody = (code: number, message: string) => ({ error: { code, message } })

export function gatewayRefusal(status: number, message: string): Refusal {
  return new Refusal(status, errorBody(status, message))
}
