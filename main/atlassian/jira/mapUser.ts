/*
 * Turns a Jira user into a person. The name and the email use `||` rather than `??`, so that an
 * empty string counts as missing too.
 */
import type { Person } from '../../../shared/jira/jiraTickets'
import { userId } from './recordIds'
import type { JiraUser } from './replies'

export function mapUser(connectionId: string, user: JiraUser): Person {
  const { accountId, displayName, emailAddress, avatarUrls } = user
  return {
    id: userId(connectionId, accountId),
    displayName: displayName || 'Unknown',
    email: emailAddress || undefined,
    avatarUrl: avatarUrls?.['48x48'] ?? avatarUrls?.['32x32'],
  }
}

/**
 * Keeps an absent user absent, where `mapComment` puts an unknown one in its place.
 */
export function mapOptionalUser(connectionId: string, user: JiraUser | null | undefined): Person | undefined {
  return user ? mapUser(connectionId, user) : undefined
}
