/*
 * Describes the cloud account to both sides of the bridge: the state of the sign-in, the services
 * the account may use, and the requests that act on them. An entry ties a channel and a bridge
 * method name to the schemas of its input and its reply. The four sign-in requests answer with the
 * whole state, and the setup requests with the whole sync status, so a caller can replace what it
 * holds instead of merging. Adopting a workspace and resolving a conflict also pass a send
 * function, which parses the input first and throws on a bad one.
 */
import { z } from 'zod'
import { connectionSummarySchema } from '../connections/connections'
import { noInput } from '../noInput'
import { noReply } from '../noReply'
import { parse } from '../parse'
import { request } from '../request'
import {
  cloudSetupSyncStatusSchema,
  cloudSyncConflictResolutionSchema,
  cloudWorkspaceAdoptionSchema,
} from './cloudSetupSync'

/**
 * Only the status and the storage mode are required, and the schema doesn't link the other fields
 * to the status: "signed_in" without a user still parses. Code that reads the user, the device or
 * the code has to handle their absence. The expiry must be an ISO date and time in UTC, ending in
 * "Z".
 */
export const cloudAuthStateSchema = z.object({
  status: z.enum([
    'signed_out',
    'requesting',
    'awaiting_browser',
    'signed_in',
    'denied',
    'expired',
    'offline',
    'error',
  ]),
  /** "session-only" where the system can't encrypt the session for a file. */
  storageMode: z.enum(['persistent', 'session-only']),
  /** What the user confirms in the browser while the sign-in waits there. */
  userCode: z.string().optional(),
  expiresAt: z.iso.datetime().optional(),
  user: z.object({ id: z.string(), email: z.email(), name: z.string().optional() }).optional(),
  device: z.object({ id: z.string(), label: z.string(), platform: z.string() }).optional(),
  message: z.string().optional(),
})
export type CloudAuthState = z.output<typeof cloudAuthStateSchema>

/**
 * One provider id outside the three listed makes the whole reply fail, not just its own entry. The
 * quotas must be present even if there are none, as an empty array. The limit is checked only for
 * being text, so whoever calculates with it has to convert it.
 */
export const managedServiceCapabilitiesSchema = z.object({
  workspace: z.object({ localId: z.string(), name: z.string() }),
  capabilities: z
    .object({
      providerId: z.enum(['elevenlabs', 'deepgram', 'assemblyai']),
      available: z.boolean(),
      reason: z.string().optional(),
      quotas: z
        .object({
          operation: z.string(),
          period: z.string(),
          unit: z.string(),
          /** A decimal number, written out so that it keeps its digits. */
          limitAmount: z.string(),
        })
        .array(),
    })
    .array(),
})
export type ManagedServiceCapabilities = z.output<typeof managedServiceCapabilitiesSchema>

/** The bridge checks an adoption and a resolution already, before it sends them. */
export const cloudRequests = {
  cloudAuthState: request('cloudAuth:state', 'getCloudAuthState', noInput, cloudAuthStateSchema),
  cloudAuthStart: request('cloudAuth:start', 'startCloudSignIn', noInput, cloudAuthStateSchema),
  cloudAuthCancel: request('cloudAuth:cancel', 'cancelCloudSignIn', noInput, cloudAuthStateSchema),
  cloudAuthSignOut: request('cloudAuth:signOut', 'signOutOfCloud', noInput, cloudAuthStateSchema),
  cloudConnectionsOpen: request('cloudConnections:open', 'openCloudConnections', noInput, noReply),
  cloudAtlassianAdopt: request(
    'cloudConnections:atlassian:adopt',
    'adoptCloudAtlassian',
    noInput,
    connectionSummarySchema,
  ),
  cloudGitLabAdopt: request(
    'cloudConnections:gitlab:adopt',
    'adoptCloudGitLab',
    noInput,
    connectionSummarySchema,
  ),
  cloudSetupSyncStatus: request(
    'cloudSetupSync:status',
    'getCloudSetupSyncStatus',
    noInput,
    cloudSetupSyncStatusSchema,
  ),
  cloudSetupSyncNow: request('cloudSetupSync:now', 'syncCloudSetupNow', noInput, cloudSetupSyncStatusSchema),
  cloudSetupWorkspaceAdopt: request(
    'cloudSetupSync:workspace:adopt',
    'adoptCloudSetupWorkspace',
    cloudWorkspaceAdoptionSchema,
    cloudSetupSyncStatusSchema,
    (input: z.input<typeof cloudWorkspaceAdoptionSchema>) => parse(cloudWorkspaceAdoptionSchema, input),
  ),
  cloudSetupConflictResolve: request(
    'cloudSetupSync:conflict:resolve',
    'resolveCloudSetupConflict',
    cloudSyncConflictResolutionSchema,
    cloudSetupSyncStatusSchema,
    (input: z.input<typeof cloudSyncConflictResolutionSchema>) =>
      parse(cloudSyncConflictResolutionSchema, input),
  ),
  managedServicesCapabilities: request(
    'managedServices:capabilities',
    'getManagedServiceCapabilities',
    noInput,
    managedServiceCapabilitiesSchema,
  ),
}
