import type { CloudSetupSyncStatus, CloudSyncConflictResolution } from '../../shared/cloud/cloudSetupSync'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'

interface SetupConflictsProps {
  conflicts: CloudSetupSyncStatus['conflicts']
  syncing: boolean
  onResolve: (input: CloudSyncConflictResolution) => void
}

/** What was changed on two sides at once, for a person to decide. */
export function SetupConflicts({ conflicts, syncing, onResolve }: SetupConflictsProps) {
  return conflicts.map(({ operationId, entityType, entityId, name = entityId }) => (
    <Banner
      key={operationId}
      tone="warn"
      boxed
      actions={
        <>
          <Button
            small
            disabled={syncing}
            onClick={() => onResolve({ operationId, resolution: 'keep_cloud' })}
          >
            Keep cloud
          </Button>
          <Button
            small
            disabled={syncing}
            onClick={() => onResolve({ operationId, resolution: 'keep_local' })}
          >
            Keep this desktop
          </Button>
        </>
      }
    >
      Cloud and this desktop both changed {entityType.replaceAll('_', ' ')} “{name}”.
    </Banner>
  ))
}
