import { randomUUID } from 'node:crypto'
import { request } from 'undici'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { JiraConnectInput } from '../../../shared/jira/jira'
import { isSecureAddress } from '../../http/isSecureAddress'
import type { CloudProviderAccess } from '../../http/providerAccess'
import { basicAuthorization } from '../atlassianRequest'
import { getJiraAccount, type JiraAccount, MYSELF_PATH } from './account'

const TIMEOUT_MS = 15_000

export interface JiraConnectionTest {
  baseUrl: string
  atlassianSiteId: string
  displayName: string
  accountEmail: string
}

/** The origin of a site address as people type it. */
export function normalizeJiraBaseUrl(site: string): string {
  const typed = site.trim().replace(/\/+$/, '')
  const url = new URL(/^https?:\/\//i.test(typed) ? typed : `https://${typed}`)
  if (!isSecureAddress(url.href)) throw new Error('Jira site must use HTTPS.')
  return url.origin
}

/** Sent at once and only once: someone waits for it, and a wrong token doesn't get better. */
export async function testJiraConnection(input: JiraConnectInput): Promise<JiraConnectionTest> {
  const baseUrl = normalizeJiraBaseUrl(input.site)
  const { statusCode, body } = await request(baseUrl + MYSELF_PATH, {
    headers: {
      accept: 'application/json',
      authorization: basicAuthorization(input.email, input.apiToken),
    },
    headersTimeout: TIMEOUT_MS,
    bodyTimeout: TIMEOUT_MS,
  })
  if (statusCode < 200 || statusCode > 299) {
    await body.dump()
    const isRefused = statusCode === 401 || statusCode === 403
    throw new Error(
      isRefused ? 'Jira rejected those credentials.' : `Jira connection test failed with HTTP ${statusCode}.`,
    )
  }
  const account = (await body.json()) as JiraAccount
  const atlassianSiteId = new URL(baseUrl).hostname
  return {
    baseUrl,
    atlassianSiteId,
    displayName: `Jira - ${account.displayName || atlassianSiteId}`,
    accountEmail: account.emailAddress || input.email,
  }
}

/** The caller gives it its workspace. */
export function createJiraConnection(input: JiraConnectInput, result: JiraConnectionTest): ConnectionSummary {
  return {
    id: randomUUID(),
    quartzmillWorkspaceId: '',
    providerId: 'jira',
    displayName: result.displayName,
    atlassianSiteId: result.atlassianSiteId,
    baseUrl: result.baseUrl,
    accountEmail: result.accountEmail || input.email,
    status: 'connected',
  }
}

/** Fails unless Jira accepts the lease. */
export async function testJiraBearerAccess(
  connection: ConnectionSummary,
  access: CloudProviderAccess,
): Promise<void> {
  await getJiraAccount({ connection, access })
}
