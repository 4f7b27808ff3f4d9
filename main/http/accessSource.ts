import type { ConnectionSummary } from '../../shared/connections/connections'
import type { ProviderReadAccess } from './providerAccess'

/**
 * What a provider client is handed to sign its requests with. A long run hands over a function, which is asked
 * before every request: a lease may run out and a connection change while the run goes on.
 */
export type AccessSource = ProviderReadAccess | (() => ProviderReadAccess | Promise<ProviderReadAccess>)

export async function currentAccess(source: AccessSource): Promise<ProviderReadAccess> {
  return typeof source === 'function' ? source() : source
}

/** A service, also before it is connected. */
export interface SiteAddress {
  readonly connection: Partial<ConnectionSummary>
}

/** A connected service, as its clients are handed it. A sync's run is one too. */
export interface Site extends SiteAddress {
  readonly connection: ConnectionSummary
  readonly access: AccessSource
}
