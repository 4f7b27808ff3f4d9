import type { z } from 'zod'
import type { preferenceData } from '../../../shared/cloud/cloudSetupChanges'
import { getDb } from '../database'
import { readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'

/**
 * Stores a preference under any key, since another version may know keys that this one doesn't. Without data, it is
 * deleted.
 */
export function storePreference(
  workspaceId: string,
  key: string,
  data: z.output<typeof preferenceData> | null,
): void {
  const row = `workspace:${workspaceId}`
  const { [key]: _, ...others } = readPreferenceRow(getDb(), row) ?? {}
  writePreferenceRow(getDb(), row, data ? { ...others, [key]: data.value } : others)
}
