interface RefusalBody {
  message?: unknown
  errorMessages?: unknown
  /** Jira gives a text for each field, Confluence a list. */
  errors?: unknown
}

/** What the user reads when Jira or Confluence fails a request: with the reason that it gave, if there is one. */
export function refusalText(service: string, status: number, body: string): string {
  const reason = reasonsIn(body).join(' ')
  const end = /[.!?]$/.test(reason) ? '' : '.'
  return `${service} request failed with HTTP ${status}${reason && `: ${reason}`}${end}`
}

function reasonsIn(body: string): string[] {
  try {
    const { message, errorMessages, errors } = (JSON.parse(body) ?? {}) as RefusalBody
    const listed = Array.isArray(errorMessages) ? errorMessages : []
    const named = Object.values(errors ?? {}).map(error => error?.detail || error?.title || error)
    return [...listed, ...named, message].filter(reason => typeof reason === 'string' && reason !== '')
  } catch {
    return []
  }
}
