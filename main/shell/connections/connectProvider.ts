import { randomUUID } from 'node:crypto'
import { keyAnswered } from '../../../platform/keyQuestion'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { findProvider } from '../../../shared/connections/providers'
import { isFormerName } from '../../atlassian/siteNames'
import { removeMirrors } from '../../gitlab/removeMirrors'
import { noteAccess } from '../../http/refusedAccess'
import { logMain, summarizeError } from '../../log'
import { moveConnectionReferences } from '../../store/connections/connectionReferences'
import { deleteSecrets, hasSessionSecrets, storeSecret } from '../../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace, removeConnectionFromDb } from '../../store/connections/connections'
import {
  isIdOfAnotherSite,
  listFormerAddresses,
  rememberFormerConnection,
  siteOf,
  takeFormerConnection,
} from '../../store/connections/formerConnections'
import { getDb, inTransaction } from '../../store/database'
import { deleteSyncFreshnessForProvider, forgetSyncFailure } from '../../store/sync/syncFreshness'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import {
  getWorkspacePreferencesFromDb,
  saveWorkspacePreferencesToDb,
} from '../../store/workspaces/preferences'
import { getWorkspaceFromDb } from '../../store/workspaces/workspaces'
import { saving } from '../requests/saving'
import { broadcastSyncStatus } from '../sync/broadcastSyncStatus'
import { listConnections, upsertConnection } from './connectionList'
import { forgetTexts } from './forgetTexts'

/**
 * Gives the active workspace a connection that was just tested, with its secrets. Where it has that very account
 * already, only the secrets are new. Any other connection to the provider goes with everything that is mirrored under it;
 * the next sync mirrors afresh.
 */
export function replaceConnection(
  tested: ConnectionSummary,
  secrets: Record<string, string>,
): Promise<ConnectionSummary> {
  return installConnection(tested, id => {
    for (const [name, secret] of Object.entries(secrets)) storeSecret(id, name, secret)
  })
}

/**
 * Gives the active workspace a connection of the cloud account, as `replaceConnection` does. It needs no secret here,
 * so those of the earlier connection go.
 */
export function adoptConnection(verified: ConnectionSummary): Promise<ConnectionSummary> {
  return installConnection(verified, deleteSecrets)
}

async function installConnection(
  tested: ConnectionSummary,
  keepCredentials: (connectionId: string) => void,
): Promise<ConnectionSummary> {
  await keyAnswered()
  const formerName = await findFormerName(tested)
  const stored = findConnectionForActiveWorkspace(tested.providerId)
  const isRenamed = formerName !== undefined && stored?.baseUrl === formerName
  const earlier = isRenamed ? { ...stored, baseUrl: tested.baseUrl } : stored
  const isRenewed = earlier !== undefined && isSameAccount(earlier, tested)
  const { formerId, ...connection } = inTransaction(() => {
    // The workspace may have been deleted during the test.
    if (!getWorkspaceFromDb(getActiveWorkspaceId(), getDb())) throw new Error('Workspace not found.')
    const renewed = isRenewed ? renew(earlier, tested) : tested
    // This comes first, since a key store that refuses must not cost the connection that works.
    keepCredentials(renewed.id)
    if (earlier && !isRenewed) forgetConnection(earlier)
    // The cloud may hand out another site under the same id, under which teams still name what the first one had.
    const id = isIdOfAnotherSite(renewed) ? randomUUID() : renewed.id
    const saved = upsertConnection({ ...renewed, id })
    forgetFreshness(saved, isRenewed ? forgetSyncFailure : deleteSyncFreshnessForProvider)
    const former = takeFormerConnection(formerName && !stored ? { ...saved, baseUrl: formerName } : saved)
    const formerId = former === id ? undefined : former
    if (formerId) moveConnectionReferences(saved.quartzmillWorkspaceId, formerId, id)
    if (earlier && !isRenewed && !earlier.lastSyncedAt) forgetWhoIAm(saved)
    return { ...saved, formerId }
  })
  noteAccess(connection, connection.providerId, 200)
  broadcastSyncStatus(connection.quartzmillWorkspaceId)
  if (earlier && !isRenewed) await dropLeftovers(earlier)
  return {
    ...connection,
    ...(formerId && { formerId }),
    ...(hasSessionSecrets(connection.id) && { isForSession: true }),
  }
}

/**
 * The address under which the workspace is, or was, connected to the tested one's site, where that was renamed since
 * then.
 */
async function findFormerName(tested: ConnectionSummary): Promise<string | undefined> {
  if (tested.providerId !== 'jira') return undefined
  const stored = findConnectionForActiveWorkspace('jira')?.baseUrl
  const known = stored ? [stored] : listFormerAddresses(getActiveWorkspaceId(), 'jira')
  if (known.some(baseUrl => siteOf({ ...tested, baseUrl }) === siteOf(tested))) return undefined
  for (const address of known) if (await isFormerName(address, tested.baseUrl)) return address
  return undefined
}

function renew(earlier: ConnectionSummary, tested: ConnectionSummary): ConnectionSummary {
  const { id, lastSyncedAt } = earlier
  const displayName = tested.authMode === 'cloud' ? earlier.displayName : tested.displayName
  return { ...tested, id, lastSyncedAt, displayName }
}

/** Forgets which Jira user is the person here: a workspace that a colleague exported names that colleague. */
function forgetWhoIAm({ providerId, quartzmillWorkspaceId: workspaceId }: ConnectionSummary): void {
  if (providerId !== 'jira') return
  const preferences = getWorkspacePreferencesFromDb(workspaceId)
  saveWorkspacePreferencesToDb(workspaceId, { ...preferences, myJiraUserId: undefined }, ['myJiraUserId'])
}

function forgetConnection(connection: ConnectionSummary): void {
  removeConnectionFromDb(connection.id)
  rememberFormerConnection(connection)
}

/** Gives the connections that are left. */
export async function disconnectProvider(providerId: string): Promise<ConnectionSummary[]> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (connection) await removeConnection(connection)
  return listConnections()
}

async function removeConnection(connection: ConnectionSummary): Promise<void> {
  inTransaction(() => {
    forgetConnection(connection)
    forgetFreshness(connection)
  })
  broadcastSyncStatus(connection.quartzmillWorkspaceId)
  await dropLeftovers(connection)
}

/** Clears what is known of the freshness of all that the connection brought: a warning about it would stay for good. */
function forgetFreshness(
  { quartzmillWorkspaceId, providerId }: ConnectionSummary,
  forget: typeof forgetSyncFailure = deleteSyncFreshnessForProvider,
): void {
  for (const synced of findProvider(providerId)?.syncs ?? []) forget(quartzmillWorkspaceId, synced)
}

/**
 * Deletes the mirrors of a removed connection. They hold a client's code, so closing the window meanwhile must not
 * leave them on the disk.
 */
const dropLeftovers = saving(async ({ id }: ConnectionSummary): Promise<void> => {
  try {
    await removeMirrors(id)
  } catch (error) {
    logMain('warn', 'gitlab.mirrors', 'Mirrors of a removed connection are still on disk', {
      error: summarizeError(error),
    })
  }
  forgetTexts()
})

/**
 * GitLab's accounts are known here by their number, Jira's by their e-mail address. The cloud doesn't say which account
 * it uses.
 */
function isSameAccount(one: ConnectionSummary, other: ConnectionSummary): boolean {
  const accountOf = ({ providerId, atlassianSiteId, accountEmail }: ConnectionSummary) =>
    providerId === 'gitlab' ? atlassianSiteId : accountEmail?.toLowerCase()
  const isCloudManaged = one.authMode === 'cloud' || other.authMode === 'cloud'
  return isSameSite(one, other) && (isCloudManaged || accountOf(one) === accountOf(other))
}

/** A Jira site that was renamed keeps the id by which the cloud knows it. */
function isSameSite(one: ConnectionSummary, other: ConnectionSummary): boolean {
  const site = siteOf(one)
  if (site && site === siteOf(other)) return true
  const isKnownToCloud = one.providerId === 'jira' && one.authMode === 'cloud' && other.authMode === 'cloud'
  return isKnownToCloud && !!one.atlassianSiteId && one.atlassianSiteId === other.atlassianSiteId
}
