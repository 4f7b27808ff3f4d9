import type { ConnectionSummary } from '../../../shared/connections/connections'
import { getDb } from '../database'
import { readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'

/** The preference that keeps the ids of a workspace's former connections, by provider and site. */
export const formerConnectionsKey = (workspaceId: string) => `former-connections:${workspaceId}`

/** Keeps a removed connection's id, since teams and settings go on naming what was mirrored under it. */
export function rememberFormerConnection(connection: ConnectionSummary): void {
  const site = siteOf(connection)
  if (site) change(connection, former => ({ ...former, [site]: connection.id }))
}

/** Gives the id that a former connection to the same site had, and forgets it. */
export function takeFormerConnection(connection: ConnectionSummary): string | undefined {
  const site = siteOf(connection)
  if (!site) return undefined
  let found: unknown
  change(connection, ({ [site]: id, ...others }) => {
    found = id
    return others
  })
  return typeof found === 'string' ? found : undefined
}

/** The addresses of a workspace's former connections to a provider. */
export function listFormerAddresses(workspaceId: string, providerId: string): string[] {
  const sites = Object.keys(readFormer(workspaceId)).map(site => site.split(' '))
  return sites.flatMap(([provider, address = '']) => (provider === providerId ? address : []))
}

/** Whether the workspace had a connection of this id to another site. */
export function isIdOfAnotherSite(connection: ConnectionSummary): boolean {
  return Object.entries(readFormer(connection.quartzmillWorkspaceId)).some(
    ([site, id]) => id === connection.id && site !== siteOf(connection),
  )
}

function change(
  { quartzmillWorkspaceId }: ConnectionSummary,
  make: (former: Record<string, unknown>) => Record<string, unknown>,
): void {
  const former = make(readFormer(quartzmillWorkspaceId))
  writePreferenceRow(getDb(), formerConnectionsKey(quartzmillWorkspaceId), former)
}

function readFormer(workspaceId: string): Record<string, unknown> {
  return readPreferenceRow(getDb(), formerConnectionsKey(workspaceId)) ?? {}
}

/** An imported connection may have anything for an address, and some services have none. */
export function siteOf({ providerId, baseUrl = '' }: ConnectionSummary): string | undefined {
  return URL.canParse(baseUrl) ? `${providerId} ${new URL(baseUrl).origin}` : undefined
}
