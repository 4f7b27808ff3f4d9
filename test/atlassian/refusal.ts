import { Refusal } from '../support/site/Refusal'

/** Jira's error shape: sentences about the whole request, and one for each field at fault. */
export function jiraRefusal(status: number, said: string | Record<string, string>, reason?: string): Refusal {
  const body =
    typeof said === 'string' ? { errorMessages: [said], errors: {} } : { errorMessages: [], errors: said }
  return new Refusal(status, body, reason)
}

export function confluenceRefusal(status: number, code: string, title: string, reason?: string): Refusal {
  return new Refusal(status, { errors: [{ status, code, title, detail: null }] }, reason)
}
