/*
 * Lets desktops pull and push setup changes, with the history itself kept in cloud.setup. Each
 * request passes the same gates in turn: a session with a device, the schema version, the device's
 * name, and then the content.
 */
import { cloudSetupPushSchema } from '../../shared/cloud/cloudSetupChanges'
import type { Cloud, Routes } from './cloud'
import { refuse } from './refusals'
import { requireDevice } from './sessions'

const SCHEMA_VERSION = 2

function requireProtocol(version: unknown, named: unknown, deviceId: string): void {
  // A query brings the version as text and a body as a number, so '2' and 2 both pass; a missing
  // one becomes NaN and is refused.
  if (Number(version) !== SCHEMA_VERSION)
    throw refuse(400, 'unsupported_schema', 'This version of QuartzMill is too old for setup sync.')
  if (named !== deviceId) throw refuse(403, 'device_mismatch', 'The session belongs to another desktop.')
}

/** The account's connections as every desktop may see them. */
function bindings({ connections }: Cloud) {
  // Picks fields by name, so lend stays behind. The host keeps a port that isn't the default, and
  // is empty where the resource has no address.
  return connections.map(({ id, workspaceId, capability, displayName, status, selected, resource }) => ({
    id,
    workspaceId,
    capability,
    displayName,
    status,
    selected,
    providerId: resource.grant.providerId,
    providerHost: resource.url ? new URL(resource.url).host : '',
    grantDisplayName: displayName,
    resourceId: resource.id,
    resourceType: resource.resourceType,
    resourceExternalId: resource.externalId,
    resourceDisplayName: resource.displayName,
    resourceUrl: resource.url,
    resourceStatus: resource.status,
    updatedAt: '2026-01-05T08:00:00.000Z',
  }))
}

export const setupRoutes: Routes = {
  'GET /api/sync/v2/pull'(cloud, asked) {
    const { id } = requireDevice(cloud, asked)
    const { schemaVersion, deviceId, since = '' } = asked.query
    requireProtocol(schemaVersion, deviceId, id)
    // A missing cursor is empty and refused too. It stays text, since the store reads it with
    // BigInt, which throws on other letters.
    if (!/^\d+$/.test(since)) throw refuse(400, 'invalid_request', 'The cursor is unreadable.')
    return {
      body: { schemaVersion: SCHEMA_VERSION, ...cloud.setup.pull(id, since), bindings: bindings(cloud) },
    }
  },

  'POST /api/sync/v2/push'(cloud, asked) {
    const { id } = requireDevice(cloud, asked)
    const body = JSON.parse(asked.body.toString())
    // Comes before the schema check, so that an old desktop hears of its version and not of a
    // malformed body.
    requireProtocol(body.schemaVersion, body.deviceId, id)
    const sent = cloudSetupPushSchema.safeParse(body)
    if (!sent.success) throw refuse(400, 'invalid_request', sent.error.message)
    // Refuses both mismatches: an upsert without data, and a delete with some. The store counts on
    // an upsert having data.
    if (sent.data.operations.some(({ action, data }) => (action === 'upsert') !== (data !== undefined)))
      throw refuse(400, 'invalid_request', 'What is saved needs data, and what is deleted has none.')
    return { body: { schemaVersion: SCHEMA_VERSION, ...cloud.setup.push(id, sent.data.operations) } }
  },
}
