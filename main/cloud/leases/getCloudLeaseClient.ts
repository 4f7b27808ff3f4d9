/*
 * Keeps one lease client for the process and has it cleared when the account's session ends.
 */
import { openCloudAccount } from '../account/getCloudAuthController'
import { CloudLeaseClient } from './CloudLeaseClient'

let client: CloudLeaseClient | undefined

export async function getCloudLeaseClient(): Promise<CloudLeaseClient> {
  const account = await openCloudAccount()
  // No await follows, so callers that arrive together can't make two clients.
  if (client) return client
  const made = new CloudLeaseClient()
  account.onSessionEnd(() => made.clear())
  client = made
  return made
}
