import { STATUS_CODES } from 'node:http'

const LONGEST_REASON = 200

/**
 * What the user reads when GitLab fails a request: with the reason that it gave, or else with what the status means.
 */
export function refusalText(status: number, body: string): string {
  const reason = reasonIn(body) || STATUS_CODES[status] || 'no reason given'
  return `GitLab API failed (${status}): ${reason.slice(0, LONGEST_REASON)}`
}

/** GitLab's rate limits answer in plain text, and a proxy before it with a web page, which gives no reason. */
function reasonIn(body: string): string {
  try {
    const { message, error_description: described, error } = JSON.parse(body) ?? {}
    return listTexts(message ?? described ?? error).join(' ')
  } catch {
    return body.trimStart().startsWith('<') ? '' : body.trim()
  }
}

/** All texts of a reason, which may be a single one, a list, or a list for each field. */
function listTexts(value: unknown): string[] {
  if (typeof value === 'string') return [value]
  return value && typeof value === 'object' ? Object.values(value).flatMap(listTexts) : []
}
