import { createHash } from 'node:crypto'
import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'

export type SetupEntityType = CloudSetupChange['entityType']
export type SetupData = NonNullable<CloudSetupChange['data']>

/**
 * The fields by which a record counts as changed, in a fixed order. A workspace's slug isn't among them, since it may
 * have to differ between computers, and neither are a team's connections, since each computer has its own.
 */
const hashedFields: Record<SetupEntityType, string[]> = {
  workspace: ['name', 'icon', 'sortOrder'],
  preference: ['value'],
  team: [
    'name',
    'jiraProjectRef',
    'gitlabProjectRefs',
    'activityWindowHours',
    'audioEnabled',
    'defaultVoiceId',
    'defaultModelId',
  ],
  team_member: ['jiraUserRef', 'gitlabUserRef', 'displayName', 'pronunciation', 'voiceId', 'sortOrder'],
  identity_link: [
    'jiraConnectionRef',
    'jiraUserRef',
    'gitlabConnectionRef',
    'gitlabUserRef',
    'linkSource',
    'confidence',
  ],
}

/** A hash that is the same for a record as it is here and as it comes from the cloud. */
export function contentHash(entityType: SetupEntityType, data: SetupData | null): string {
  return createHash('sha256').update(JSON.stringify(data, hashedFields[entityType])).digest('hex')
}
