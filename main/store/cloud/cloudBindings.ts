/*
 * Keeps a local copy of the account's cloud connections, replaced as a whole and read back in
 * order of provider and display name. One map from field to column feeds both the insert and the
 * select, so the two name the same columns. The selected flag is a number in the table and a
 * boolean outside it.
 */
import type { CloudBindingSnapshot } from '../../../shared/cloud/cloudSetupSync'
import { statement, writeAll } from '../database'

const COLUMNS: Record<keyof CloudBindingSnapshot, string> = {
  id: 'id',
  workspaceId: 'cloud_workspace_id',
  capability: 'capability',
  displayName: 'display_name',
  status: 'status',
  selected: 'selected',
  providerId: 'provider_id',
  providerHost: 'provider_host',
  grantDisplayName: 'grant_display_name',
  resourceId: 'resource_id',
  resourceType: 'resource_type',
  resourceExternalId: 'resource_external_id',
  resourceDisplayName: 'resource_display_name',
  resourceUrl: 'resource_url',
  resourceStatus: 'resource_status',
  updatedAt: 'updated_at',
}

/**
 * An array inside a template string is joined with commas, which turns the map into the column
 * list and, in the same order, the parameter list.
 */
const INSERT_BINDING = `
  INSERT OR REPLACE INTO cloud_connection_bindings (${Object.values(COLUMNS)})
  VALUES (${Object.keys(COLUMNS).map(name => `@${name}`)})`

/** Takes the connections that the account has now, all of them. */
export function replaceBindings(bindings: readonly CloudBindingSnapshot[]): void {
  statement('DELETE FROM cloud_connection_bindings').run()
  // The driver binds no booleans, hence 1 or 0.
  writeAll(
    INSERT_BINDING,
    bindings.map(binding => ({ ...binding, selected: binding.selected ? 1 : 0 })),
  )
}

export function listBindings(): CloudBindingSnapshot[] {
  return statement<Omit<CloudBindingSnapshot, 'selected'> & { selected: number }>(`
    SELECT ${Object.entries(COLUMNS).map(([name, column]) => `${column} AS ${name}`)}
    FROM cloud_connection_bindings ORDER BY provider_id, display_name`)
    .all()
    .map(row => ({ ...row, selected: row.selected === 1 }))
}
