export type ReadCapability = 'jira-read' | 'confluence-read' | 'gitlab-read'

/**
 * A short-lived lease of the cloud account. It lives in memory only: never stored, logged or sent to the page.
 */
export interface CloudProviderAccess {
  mode: 'bearer'
  accessToken: string
  /** Where the provider's API is reached with this lease. */
  apiBase: string
  webBase: string
  capability: ReadCapability
  expiresAt: string
  resource?: { externalId: string; resourceType: string }
}

/** An API token with scopes: Jira takes it at Atlassian's gateway alone, and nothing else takes it. */
export interface ScopedToken {
  mode: 'basic'
  accessToken: string
  apiBase: string
  capability: 'jira-read'
}

/** What a provider client is handed to read with: the stored token, or a lease. */
export type ProviderReadAccess = string | ScopedToken | CloudProviderAccess
