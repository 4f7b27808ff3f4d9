import { randomUUID } from 'node:crypto'
import { request } from 'undici'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { JiraConnectInput } from '../../../shared/jira/jira'
import { explainTrouble } from '../../http/explainTrouble'
import { headerValue } from '../../http/headerValue'
import { isSecureAddress } from '../../http/isSecureAddress'
import type { CloudProviderAccess } from '../../http/providerAccess'
import { basicAuthorization } from '../atlassianRequest'
import { MISSING_SCOPE, tellsMissingScope } from '../missingScope'
import { scopedToken } from '../readAccess'
import { askSiteIdentity, movedTo, newNameOf } from '../siteNames'
import { getJiraAccount, type JiraAccount, MYSELF_PATH } from './account'

const TIMEOUT_MS = 15_000

export interface JiraConnectionTest {
  baseUrl: string
  atlassianSiteId: string
  displayName: string
  accountEmail: string
  /** The site's id at Atlassian's gateway, for a token that works there alone. */
  cloudId?: string
}

/** The origin of a site address as people type it. */
export function normalizeJiraBaseUrl(site: string): string {
  const typed = site.trim().replace(/\/+$/, '')
  const url = new URL(/^https?:\/\//i.test(typed) ? typed : `https://${typed}`)
  if (!isSecureAddress(url.href)) throw new Error('Jira site must use HTTPS.')
  return url.origin
}

/**
 * Finds out whose credentials these are. The question is sent at once and only once: someone waits for the answer, and
 * a wrong token doesn't get better.
 */
export async function testJiraConnection(input: JiraConnectInput): Promise<JiraConnectionTest> {
  try {
    const baseUrl = normalizeJiraBaseUrl(input.site)
    const { account, cloudId } = await findAccount(baseUrl, input)
    const atlassianSiteId = new URL(baseUrl).hostname
    return {
      baseUrl,
      atlassianSiteId,
      displayName: `Jira - ${account.displayName || atlassianSiteId}`,
      accountEmail: account.emailAddress || input.email,
      ...(cloudId && { cloudId }),
    }
  } catch (error) {
    throw explainTrouble('jira', error)
  }
}

/** Asks the site for the account, then Atlassian's gateway: a site takes a token with scopes for a wrong one. */
async function findAccount(
  baseUrl: string,
  input: JiraConnectInput,
): Promise<{ account: JiraAccount; cloudId?: string }> {
  const answer = await askForAccount(baseUrl, input)
  const { cloudId } = answer.statusCode === 401 ? await askSiteIdentity(baseUrl) : {}
  if (!cloudId) return { account: readAccount(baseUrl, answer) }
  const { apiBase } = scopedToken(input.apiToken, cloudId)
  // Where the gateway can't be reached, the site's refusal counts.
  const atGateway = await askForAccount(apiBase, input).catch(() => answer)
  return { account: readAccount(apiBase, atGateway), cloudId }
}

interface AccountAnswer {
  statusCode: number
  location?: string
  text: string
}

async function askForAccount(address: string, { email, apiToken }: JiraConnectInput): Promise<AccountAnswer> {
  const { statusCode, headers, body } = await request(address + MYSELF_PATH, {
    headers: { accept: 'application/json', authorization: basicAuthorization(email, apiToken) },
    headersTimeout: TIMEOUT_MS,
    bodyTimeout: TIMEOUT_MS,
  })
  return { statusCode, location: headerValue(headers.location), text: await body.text() }
}

function readAccount(address: string, { statusCode, location, text }: AccountAnswer): JiraAccount {
  if (statusCode >= 200 && statusCode < 300) return JSON.parse(text)
  const newName = newNameOf(address, location)
  if (newName) throw new Error(movedTo(newName))
  if (statusCode === 401 && tellsMissingScope(text)) throw new Error(MISSING_SCOPE)
  if (statusCode === 404) throw new Error(`There is no Jira at ${new URL(address).host}.`)
  const isRefused = statusCode === 401 || statusCode === 403
  throw new Error(
    isRefused ? 'Jira rejected those credentials.' : `Jira connection test failed with HTTP ${statusCode}.`,
  )
}

/** Makes the record of a new connection, to which the caller gives its workspace. */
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
