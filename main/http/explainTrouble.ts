const SERVICES = { jira: 'Jira', confluence: 'Confluence', gitlab: 'GitLab', openrouter: 'OpenRouter' }

/** Trouble on the way is reported in the network's own words, which few people know. */
export function explainTrouble(providerId: keyof typeof SERVICES, error: unknown): unknown {
  if (!(error instanceof Error && 'code' in error && typeof error.code === 'string')) return error
  return new Error(`${SERVICES[providerId]} can't be reached (${error.message || error.code}).`, {
    cause: error,
  })
}
