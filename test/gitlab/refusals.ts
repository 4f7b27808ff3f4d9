import { Refusal } from '../support/site/Refusal'

/** GitLab's error shape. The reason is for whoever reads the list of requests. */
export function refuse(status: number, message: string, reason?: string): Refusal {
  return new Refusal(status, { message }, reason)
}

export const notFound = (what: string, reason?: string) => refuse(404, `404 ${what} Not Found`, reason)
export const forbidden = (reason: string) => refuse(403, '403 Forbidden', reason)
