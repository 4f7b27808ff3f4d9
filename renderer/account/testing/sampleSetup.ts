/*
 * A ready-made sync status whose ids fit together. Two bindings belong to `cloud-1`, the cloud
 * side of `home`, while the third belongs to `cloud-2`, which is available but paired with no
 * local workspace.
 */
import type { CloudBindingSnapshot, CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'

/**
 * Builds a complete binding, with `fields` spread last so that they win over the defaults.
 * `github` thus changes its capability, provider and resource name but keeps `cloud-1`; both
 * resource ids repeat `id` unless overridden.
 */
const binding = (id: string, fields: Partial<CloudBindingSnapshot>): CloudBindingSnapshot => ({
  id,
  workspaceId: 'cloud-1',
  capability: 'jira-read',
  displayName: 'Kestrel Harbour',
  status: 'active',
  selected: true,
  providerId: 'atlassian',
  providerHost: 'kestrel-harbour.example',
  grantDisplayName: 'Kestrel Harbour',
  resourceId: id,
  resourceType: 'atlassian-site',
  resourceExternalId: id,
  resourceDisplayName: 'kestrel-harbour',
  resourceUrl: null,
  resourceStatus: 'active',
  updatedAt: '2026-01-05T08:00:00.000Z',
  ...fields,
})

/** A workspace "home" that is in the account, with a change on each side of one of its people. */
export const sampleSetup: CloudSetupSyncStatus = {
  status: 'conflict',
  cursor: '12',
  pendingOperations: 2,
  conflicts: [
    {
      operationId: '5f0c9f0e-3f0e-4c2b-9b7e-0d6a2f1f7a11',
      entityType: 'team_member',
      entityId: 'ada',
      name: 'Ada Lind',
      code: 'revision_conflict',
      currentRevision: 3,
    },
  ],
  bindings: [
    binding('jira', {}),
    binding('github', {
      capability: 'github-read',
      providerId: 'github',
      resourceDisplayName: 'shipyard',
    }),
    binding('other', { workspaceId: 'cloud-2' }),
  ],
  workspaces: [{ localWorkspaceId: 'home', cloudWorkspaceId: 'cloud-1', mode: 'cloud' }],
  availableWorkspaces: [{ id: 'cloud-2', localId: 'harbour', name: 'Harbour', slug: 'harbour' }],
}
