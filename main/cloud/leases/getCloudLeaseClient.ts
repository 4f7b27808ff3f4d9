import { getCloudAuthController } from '../account/getCloudAuthController'
import { CloudLeaseClient } from './CloudLeaseClient'

let client: CloudLeaseClient | undefined

export function getCloudLeaseClient(): CloudLeaseClient {
  if (client) return client
  const made = new CloudLeaseClient()
  getCloudAuthController().onSessionEnd(() => made.clear())
  client = made
  return made
}
