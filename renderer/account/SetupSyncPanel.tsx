/*
 * Shows how one workspace's setup stands with the account and offers the steps that fit that
 * state. A single status object from the parent drives the panel: from it come the account
 * workspaces that are unknown here, whether this workspace may join, and whether a sync button is
 * of use. The panel keeps no copy of that status and passes decisions up through callbacks, so
 * what it shows moves on when the parent hands down new props.
 */
import { Cloud, RefreshCw } from 'lucide-react'
import { useEffect } from 'react'
import type {
  CloudSetupSyncStatus,
  CloudSyncConflictResolution,
  CloudWorkspaceAdoption,
} from '../../shared/cloud/cloudSetupSync'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'
import { Heading } from '../foundation/components/Heading'
import { Spinner } from '../foundation/components/Spinner'
import { useFocusAfterWork } from '../foundation/layers/useFocusAfterWork'
import { useSteadyCallback } from '../foundation/useSteadyCallback'
import { formatDateTime } from '../model/formatDateTime'
import { CloudAssignments } from './CloudAssignments'
import { describeState } from './describeState'
import { MissingWorkspaces } from './MissingWorkspaces'
import { SetupAdoption } from './SetupAdoption'
import { SetupConflicts } from './SetupConflicts'

export interface SetupSyncPanelProps {
  workspace: { id: string; name: string }
  /** Absent until the back end has told it. */
  setup?: CloudSetupSyncStatus
  /**
   * Shown below the rest of the block whether or not `setup` is there, so it can stand next to the
   * loading spinner.
   */
  failure?: string
  onOpen: () => void
  onSync: () => void
  onAdopt: (input: CloudWorkspaceAdoption) => void
  onResolve: (input: CloudSyncConflictResolution) => void
}

/** How the setup of the shown workspace is synced with the account, below the questions about any workspace. */
export function SetupSyncPanel({
  workspace,
  setup,
  failure,
  onOpen,
  onSync,
  onAdopt,
  onResolve,
}: SetupSyncPanelProps) {
  const open = useSteadyCallback(onOpen)
  // `void` makes the effect return nothing, because React would treat a returned function as
  // cleanup. With `open` as the only dependency, the effect runs on mount and again only if that
  // function's identity changes.
  useEffect(() => void open(), [open])
  const panel = useFocusAfterWork<HTMLDivElement>(setup?.status === 'syncing')
  // Stays undefined while the status is loading and also when the workspace has no entry in it.
  // `managed` is false in both cases, so `canJoin` has to test `setup` separately.
  const own = setup?.workspaces.find(({ localWorkspaceId }) => localWorkspaceId === workspace.id)
  const managed = own?.mode === 'cloud'
  const syncing = setup?.status === 'syncing'
  const missing = setup ? listMissing(setup) : []
  // The others need a decision first: they were deleted on this computer, or may be on it already.
  const coming = missing.filter(({ wasDeletedHere, mayBeHere }) => !wasDeletedHere && !mayBeHere)
  // A conflict counts here only if it names a cloud workspace and its entity is the shown
  // workspace. A conflict about a team member without a `cloudWorkspaceId` therefore doesn't hold
  // back the offer to join.
  const isAsked = setup?.conflicts.some(
    ({ cloudWorkspaceId, entityId }) => cloudWorkspaceId && entityId === workspace.id,
  )
  const canJoin = setup && !managed && !isAsked && setup.status !== 'disabled'
  // While `coming` has entries, `MissingWorkspaces` receives `onSync`, so this button is left out.
  // If `home` is paired with `cloud-1` and `cloud-2` is available with neither flag set, `coming`
  // holds `cloud-2` and the button is hidden even though the workspace is managed.
  const offersSync =
    !coming.length && (managed || !!setup?.availableWorkspaces.length || !!setup?.pendingOperations)
  // `SetupAdoption` is keyed by the workspace id, so state it holds starts afresh when another
  // workspace is shown. It gets all of `missing`, including those that still need a decision,
  // while `MissingWorkspaces` gets only `coming`.
  return (
    <div ref={panel}>
      {setup && <SetupConflicts setup={setup} onResolve={onResolve} />}
      <MissingWorkspaces missing={coming} syncing={syncing} onSync={onSync} />
      <section className="settings-block">
        <div className="settings-block__head">
          <Heading
            level={4}
            label="Setup sync"
            title={
              <span className="setup-sync__title">
                <Cloud />
                <span className="cut">{workspace.name}</span>
              </span>
            }
            note={
              canJoin
                ? 'Sync workspace identity, selected preferences, teams, member mappings, and redacted connection assignments. Provider credentials and cached product data never enter setup sync.'
                : undefined
            }
          />
          {offersSync && (
            <Button icon={RefreshCw} busy={syncing} onClick={onSync}>
              Sync setup now
            </Button>
          )}
        </div>
        {setup ? (
          <>
            {canJoin && (
              <SetupAdoption
                key={workspace.id}
                available={missing}
                isFirst={!setup.availableWorkspaces.length}
                syncing={syncing}
                onCreate={() => onAdopt({ workspaceId: workspace.id, mode: 'create' })}
                onMatch={cloudWorkspaceId =>
                  onAdopt({ workspaceId: workspace.id, mode: 'match', cloudWorkspaceId })
                }
              />
            )}
            <Setup setup={setup} own={own} />
          </>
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
    </div>
  )
}

/** The account's workspaces that aren't on this computer. One that a question is about comes with its answer. */
function listMissing({ availableWorkspaces, workspaces, conflicts }: CloudSetupSyncStatus) {
  // Entries without a `cloudWorkspaceId` put `undefined` in the set, which matches no string id
  // and so hides nothing.
  const known = new Set([...workspaces, ...conflicts].map(({ cloudWorkspaceId }) => cloudWorkspaceId))
  return availableWorkspaces.filter(({ id }) => !known.has(id))
}

/**
 * Typed as plain strings so that `includes` accepts a status outside this list, such as
 * `conflict`.
 */
const TROUBLES: readonly string[] = ['offline', 'error', 'upgrade_required', 'signed_out', 'disabled']

interface SetupProps {
  setup: CloudSetupSyncStatus
  own?: CloudSetupSyncStatus['workspaces'][number]
}

function Setup({ setup, own }: SetupProps) {
  const { status, message, pendingOperations } = setup
  // TypeScript narrows `own` through this constant, which is why `own.isElsewhere` needs no `?.`
  // after `managed &&`.
  const managed = own?.mode === 'cloud'
  // Decides the banner's tone and makes it appear even without a message. Being `offline` with 2
  // pending changes and no message gives a warning with the fallback text plus the note that
  // changes are kept; `conflict` with a message gives a plain info banner.
  const inTrouble = TROUBLES.includes(status)
  return (
    <>
      {managed && !own.isElsewhere && <SetupFacts setup={setup} />}
      {managed && own.isElsewhere && (
        <Banner tone="info" boxed>
          This workspace isn't in the account you are signed in to. Its setup syncs again when you sign in to
          the one it belongs to.
        </Banner>
      )}
      {(inTrouble || message) && status !== 'syncing' && (
        <Banner tone={inTrouble ? 'warn' : 'info'} boxed>
          {message || 'Setup sync needs attention.'}
          {inTrouble && pendingOperations > 0 && ' Your changes are kept here. Sync again to send them.'}
        </Banner>
      )}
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
    <dl className="setup-sync__facts">
      <div>
        <dt>State</dt>
        <dd>{describeState(status)}</dd>
      </div>
      <div>
        <dt>Pending changes</dt>
        <dd className="number">{pendingOperations}</dd>
      </div>
      <div>
        <dt>Last synced</dt>
        <dd>{lastSyncedAt ? formatDateTime(lastSyncedAt) : 'Not yet'}</dd>
      </div>
    </dl>
  )
}
