import { Cloud, RefreshCw } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef } from 'react'
import type {
  CloudSetupSyncStatus,
  CloudSyncConflictResolution,
  CloudWorkspaceAdoption,
} from '../../shared/cloud/cloudSetupSync'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'
import { Heading } from '../foundation/components/Heading'
import { Spinner } from '../foundation/components/Spinner'
import { useSteadyCallback } from '../foundation/useSteadyCallback'
import { formatDateTime } from '../model/formatDateTime'
import { CloudAssignments } from './CloudAssignments'
import { SetupAdoption } from './SetupAdoption'
import { SetupConflicts } from './SetupConflicts'

export interface SetupSyncPanelProps {
  workspace: { id: string; name: string }
  /** Absent until the back end has told it. */
  setup?: CloudSetupSyncStatus
  failure?: string
  onOpen: () => void
  onSync: () => void
  onAdopt: (input: CloudWorkspaceAdoption) => void
  onResolve: (input: CloudSyncConflictResolution) => void
}

/** What the account keeps in step of the workspace that is shown. */
export function SetupSyncPanel({ workspace, setup, failure, onOpen, ...actions }: SetupSyncPanelProps) {
  const open = useSteadyCallback(onOpen)
  useEffect(() => void open(), [open])
  const section = useFocusThroughSync(setup?.status === 'syncing')
  return (
    <section ref={section} className="settings-block">
      <Heading
        level={4}
        label="Setup sync"
        title={
          <span className="setup-sync__title">
            <Cloud />
            <span className="cut">{workspace.name}</span>
          </span>
        }
        note="Sync workspace identity, selected preferences, teams, member mappings, and redacted connection assignments. Provider credentials and cached product data never enter setup sync."
      />
      {setup ? (
        <Setup workspace={workspace} setup={setup} {...actions} />
      ) : (
        <p className="settings-note">
          <Spinner /> Loading setup status…
        </p>
      )}
      {failure && (
        <Banner tone="bad" boxed>
          {failure}
        </Banner>
      )}
    </section>
  )
}

/** What was pressed may be gone after a sync, as a settled question is: the keyboard goes on with what is left. */
function useFocusThroughSync(syncing: boolean) {
  const section = useRef<HTMLElement>(null)
  const hadFocus = useRef(false)
  useLayoutEffect(() => {
    if (syncing) hadFocus.current = section.current!.contains(document.activeElement)
    else if (hadFocus.current && document.activeElement === document.body)
      section.current?.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true })
  }, [syncing])
  return section
}

const TROUBLES: readonly string[] = ['offline', 'error', 'upgrade_required', 'signed_out', 'disabled']

type SetupProps = Omit<SetupSyncPanelProps, 'setup' | 'failure' | 'onOpen'> & { setup: CloudSetupSyncStatus }

function Setup({ workspace, setup, onSync, onAdopt, onResolve }: SetupProps) {
  const { status, message, conflicts } = setup
  const syncing = status === 'syncing'
  const own = setup.workspaces.find(({ localWorkspaceId }) => localWorkspaceId === workspace.id)
  const managed = own?.mode === 'cloud'
  return (
    <>
      {managed && !own.isElsewhere && <SetupFacts setup={setup} />}
      {managed && own.isElsewhere && (
        <Banner tone="info" boxed>
          This workspace isn't in the account you are signed in to. Its setup syncs again when you sign in to
          the one it belongs to.
        </Banner>
      )}
      {managed && (
        <div className="settings-actions">
          <Button icon={RefreshCw} busy={syncing} onClick={onSync}>
            Sync setup now
          </Button>
        </div>
      )}
      {!managed && status !== 'disabled' && (
        <SetupAdoption
          key={workspace.id}
          available={setup.availableWorkspaces}
          syncing={syncing}
          onCreate={() => onAdopt({ workspaceId: workspace.id, mode: 'create' })}
          onMatch={cloudWorkspaceId =>
            onAdopt({ workspaceId: workspace.id, mode: 'match', cloudWorkspaceId })
          }
        />
      )}
      {TROUBLES.includes(status) && (
        <Banner tone="warn" boxed>
          {message || 'Setup sync needs attention.'}
        </Banner>
      )}
      <SetupConflicts conflicts={conflicts} syncing={syncing} onResolve={onResolve} />
      {managed && !own.isElsewhere && (
        <CloudAssignments
          assignments={setup.bindings.filter(
            ({ workspaceId }) => !own.cloudWorkspaceId || workspaceId === own.cloudWorkspaceId,
          )}
        />
      )}
    </>
  )
}

function SetupFacts({ setup }: { setup: CloudSetupSyncStatus }) {
  const { status, pendingOperations, lastSyncedAt } = setup
  return (
    <dl className="settings-facts">
      <dt>State</dt>
      <dd>{status.replaceAll('_', ' ')}</dd>
      <dt>Pending changes</dt>
      <dd>{pendingOperations}</dd>
      <dt>Last synced</dt>
      <dd>{lastSyncedAt ? formatDateTime(lastSyncedAt) : 'Not yet'}</dd>
    </dl>
  )
}
