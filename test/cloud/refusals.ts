/*
 * Puts a code and message into an error body, for callers to throw.
 */
import { Refusal } from '../support/site/Refusal'

export const refuse = (status: number, code: string, message: string) =>
  new Refusal(status, { error: { code, message } })
