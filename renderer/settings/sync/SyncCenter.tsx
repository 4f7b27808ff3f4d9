/*
 * Shows how fresh a workspace is, how each provider stands, the latest sync runs and the choice of
 * an automatic cadence. Status and runs come from useSyncCenter, and listProviders then adds the
 * failures that the connections report. The cadence goes another way: it is read from three
 * intervals in the props and written back through three callbacks. Each way has its own failure,
 * shown in a banner at the top or at the cadence field.
 */
import { CircleCheck, RefreshCw, TriangleAlert } from 'lucide-react'
import { findProvider } from '../../../shared/connections/providers'
import type { SyncRun, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Field } from '../../foundation/components/Field'
import { Heading } from '../../foundation/components/Heading'
import { Select } from '../../foundation/controls/select/Select'
import { useAttempt } from '../../foundation/useAttempt'
import type { ShownConnection } from '../../model/ShownConnection'
import { formatSyncTime } from '../../model/syncTimes'
import type { AutoSyncIntervals } from '../AutoSyncIntervals'
import { listProviders } from './listProviders'
import { inWords, syncCadences, syncCadenceValue, syncStatusLabel } from './syncWords'
import { useSyncCenter } from './useSyncCenter'

/**
 * An outcome that isn't listed gives undefined, and its row then gets no data-tone attribute at
 * all.
 */
const OUTCOME_TONES: Partial<Record<SyncRun['status'], string>> = { failed: 'bad', partial: 'warn' }

export interface SyncCenterProps extends AutoSyncIntervals {
  workspaceId: string
  connections: readonly ShownConnection[]
  /**
   * The status the page already knows, shown until one has been read or pushed.
   */
  syncStatus?: WorkspaceSyncStatus
  syncNowRunning: boolean
  /** Resolves to what failed, or to nothing if all went well. */
  onSyncNow: () => Promise<string | undefined>
}

/**
 * The rest collected in intervals holds whatever else the parent passes too, since the panel
 * spreads the props of all its sections. Only the interval fields are read from it.
 */
export function SyncCenter({
  workspaceId,
  connections,
  syncStatus,
  syncNowRunning,
  onSyncNow,
  ...intervals
}: SyncCenterProps) {
  // The failure is renamed because useAttempt below brings one of its own, for saving the cadence.
  const {
    status,
    runs,
    loading,
    failure: syncFailure,
    refresh,
    syncNow,
  } = useSyncCenter(workspaceId, syncStatus, onSyncNow)
  const { failure, attempt } = useAttempt()
  // Stays undefined until there is a status. In that case neither the list nor the message that no
  // checks have run is drawn, as nothing is known yet.
  const providers = status && listProviders(status, connections)
  // One provider in need outweighs the status of the whole workspace in the title. If the
  // workspace is 'up_to_date' but the last Jira sync failed, the title reads 'needs attention'.
  const needsAttention = providers?.some(({ freshness }) => freshness === 'needs_attention')
  // The three saves start together, and the first that fails rejects the whole. The others are
  // neither stopped nor undone, so one interval may keep its old value while two have the new one.
  // The field shows what the props then hold, not what was chosen.
  const changeAll = (seconds: number) =>
    Promise.all([
      intervals.onJiraAutoSyncChange(seconds),
      intervals.onGitLabAutoSyncChange(seconds),
      intervals.onConfluenceAutoSyncChange(seconds),
    ])
  // In the log, only a list that was read and is empty counts as no runs. While runs is undefined,
  // an empty list is drawn without that message. A run that hasn't finished shows the time it
  // started.
  return (
    <section className="settings-block">
      <div className="settings-block__head">
        <Heading
          level={4}
          label="Sync center"
          title={syncStatusLabel(needsAttention ? 'needs_attention' : status?.freshness)}
          note={
            status &&
            `Last checked ${formatSyncTime(status.lastCheckedAt)} · last synced ${formatSyncTime(status.lastSyncedAt)}`
          }
        />
        <div className="settings-actions">
          <Button icon={RefreshCw} busy={loading} onClick={refresh}>
            Refresh status
          </Button>
          <Button look="primary" icon={RefreshCw} busy={syncNowRunning} onClick={syncNow}>
            Sync now
          </Button>
        </div>
      </div>
      {syncFailure && (
        <Banner tone="bad" boxed>
          {syncFailure}
        </Banner>
      )}
      {providers?.length ? (
        <ul className="settings-list">
          {providers.map(({ id, providerId, freshness, errorMessage }) => (
            <li key={id} data-tone={freshness === 'needs_attention' ? 'bad' : undefined}>
              {freshness === 'needs_attention' ? <TriangleAlert /> : <CircleCheck />}
              <span>
                <strong>{findProvider(providerId)?.name}</strong> {inWords(freshness)}
                {errorMessage && ` · ${errorMessage}`}
              </span>
            </li>
          ))}
        </ul>
      ) : (
        status && (
          <EmptyState className="settings-empty">No sync checks have run for this workspace yet.</EmptyState>
        )
      )}
      <div>
        <p className="settings-list__title">Recent sync log</p>
        {runs?.length === 0 ? (
          <EmptyState className="settings-empty">No sync runs recorded yet.</EmptyState>
        ) : (
          <ul className="settings-list settings-list--log qm-scroll">
            {runs?.map(({ id, providerId, trigger, status: outcome, startedAt, finishedAt }) => (
              <li key={id} data-tone={OUTCOME_TONES[outcome]}>
                <span>
                  <strong>{findProvider(providerId)?.name ?? 'Workspace'}</strong> {trigger} ·{' '}
                  <span className="settings-list__outcome">{outcome}</span>
                </span>
                <time className="number muted push">{formatSyncTime(finishedAt ?? startedAt)}</time>
              </li>
            ))}
          </ul>
        )}
      </div>
      <div className="settings-fields">
        <Field label="Automatic sync" error={failure}>
          <Select
            value={syncCadenceValue(
              intervals.jiraAutoSyncIntervalSeconds,
              intervals.gitlabAutoSyncIntervalSeconds,
              intervals.confluenceAutoSyncIntervalSeconds,
            )}
            options={syncCadences}
            onChange={chosen => attempt(() => changeAll(Number(chosen)), 'Unable to save the interval.')}
          />
        </Field>
      </div>
    </section>
  )
}
