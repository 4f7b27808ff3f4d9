import type { CloudProviderAccess, ReadCapability } from './providerAccess'

type LeaseAccess = (workspaceId: string, capability: ReadCapability) => Promise<CloudProviderAccess>

let source: LeaseAccess | undefined

/** The cloud account hands out the leases, and says here how. */
export function registerLeaseAccess(access: LeaseAccess): void {
  source = access
}

/** Read access for a workspace whose provider is connected through the cloud. */
export async function leaseAccess(
  workspaceId: string,
  capability: ReadCapability,
): Promise<CloudProviderAccess> {
  if (!source) throw new Error('Sign in to QuartzMill Cloud before managing connections.')
  return source(workspaceId, capability)
}
