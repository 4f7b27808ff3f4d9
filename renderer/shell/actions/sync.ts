import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import type { JiraSyncChanges, JiraSyncInput, JiraSyncProgress } from '../../../shared/jira/jiraSync'
import { SYNC_ALREADY_RUNNING, type WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId, firstSyncDue } from '../state/derive'
import { listDocs } from '../state/listDocs'
import { readJiraChanges } from '../state/readJiraChanges'
import { replaceConnection, rereadConnections, rereadSetup } from '../state/reload'
import { untilListed } from '../state/untilListed'
import { initialJiraSyncProgress } from '../sync/jiraSyncProgress'
import {
  formatGitLabSyncMessage,
  formatJiraSyncMessage,
  formatWorkspaceSyncStatus,
} from '../sync/syncMessages'
import { readSyncStatus, takeSyncStatus } from '../sync/takeSyncStatus'

type GitLabSyncInput = Parameters<AppStore['bridge']['syncGitLab']>[0]

/** Whether a sync was refused because another one runs. That is no failure: the other one brings the same. */
function isAlreadyRunning(refusal: string): boolean {
  return refusal.endsWith(SYNC_ALREADY_RUNNING)
}

/** Unless it says otherwise, a sync may have changed anything. */
function hasChanges({ changedTicketIds, goneTicketIds, listsChanged }: JiraSyncChanges): boolean {
  return listsChanged || changedTicketIds?.length !== 0 || goneTicketIds?.length !== 0
}

export const syncActions = (store: AppStore) => {
  const { get, set, forThisWorkspace, bridge } = store
  /** How often the user has stopped what ran. */
  let stops = 0

  async function readChanges(told: JiraSyncChanges): ReturnType<typeof readJiraChanges> {
    const { isBehindJira, tickets } = get()
    // If reading fails, the lists stay marked as being behind.
    set({ isBehindJira: true })
    const listChanges = await readJiraChanges(bridge, tickets, isBehindJira ? {} : told)
    return state => ({ ...listChanges(state), isBehindJira: false })
  }

  /** Takes over what was changed by a sync that the page didn't start. */
  async function takeChanges(changes: JiraSyncChanges): Promise<void> {
    if (!get().isBehindJira && !hasChanges(changes)) return rereadConnections(store)
    await untilListed(store)
    const settle = forThisWorkspace()
    void rereadSetup(store, ['teams'])
    try {
      settle(await readChanges(changes))
    } catch {}
  }

  /** Tells whether the sync went through to its end. */
  async function runJiraSync(input?: JiraSyncInput): Promise<boolean> {
    const settle = forThisWorkspace()
    const { isBehindJira, syncProgress } = get()
    // Another sync may end just before this one begins, whose answer then lacks what that one has changed.
    const isOtherUnderWay = (syncProgress?.percent ?? 100) < 100
    set({
      syncState: 'syncing',
      syncMessage: 'Starting sync…',
      syncProgress: initialJiraSyncProgress(),
      isBehindJira: isBehindJira || isOtherUnderWay,
    })
    if (input?.includeConfluence) set({ docState: 'loading', docMessage: undefined })
    try {
      const result = await (input ? bridge.syncJira(input) : bridge.syncJira())
      await untilListed(store)
      // When another workspace is shown by now, the lists would be that one's.
      if (!settle({})) return false
      const listChanges = await readChanges(result)
      const { connection, confluence, confluenceError } = result
      const shown = settle(state => {
        const lists = listChanges(state)
        const isListed = lists.tickets.some(({ id }) => id === state.selectedTicketId)
        return {
          ...replaceConnection(connection)(state),
          ...lists,
          selectedTicketId: isListed ? state.selectedTicketId : lists.tickets[0]?.id,
          // When the open ticket has gone, its panel closes: nobody has asked to see another one in it.
          ticketDrawerOpen: state.ticketDrawerOpen && isListed,
          ...(confluence && listDocs(confluence.docs)(state)),
          docState: !confluence && confluenceError ? 'error' : 'idle',
          ...(!confluence && confluenceError && { docMessage: confluenceError }),
          syncState: 'idle',
          syncProgress: undefined,
          syncMessage: formatJiraSyncMessage(result),
        }
      })
      if (shown && hasChanges(result)) void rereadSetup(store, ['teams'])
      return shown && !result.cancelled
    } catch (error) {
      const syncMessage = failureText(error, 'Unable to sync Jira.')
      settle({
        syncState: isAlreadyRunning(syncMessage) ? 'idle' : 'error',
        syncProgress: undefined,
        docState: 'idle',
        syncMessage,
      })
      return false
    }
  }

  async function cancelJiraSyncRun() {
    const settle = forThisWorkspace()
    try {
      const { cancelled } = await bridge.cancelJiraSync()
      if (cancelled) settle({ syncMessage: 'Cancelling after the current Jira page finishes.' })
    } catch (error) {
      settle({ syncMessage: failureText(error, 'Unable to stop the Jira sync.') })
    }
  }

  async function cancelGitLabSyncRun() {
    const settle = forThisWorkspace()
    try {
      const { cancelled } = await bridge.cancelGitLabSync()
      if (cancelled) settle({ gitlabSyncMessage: 'Cancelling after the current GitLab project finishes.' })
    } catch (error) {
      settle({ gitlabSyncMessage: failureText(error, 'Unable to stop the GitLab sync.') })
    }
  }

  return {
    async runJiraSync(input?: JiraSyncInput) {
      await runJiraSync(input)
    },

    /** Syncs one project for its team's standup, with the latest comments on its tickets. */
    async syncTeamProject(projectId: string, commentWindowHours: number) {
      await runJiraSync({
        projectIds: [projectId],
        includeConfluence: false,
        includeComments: true,
        commentWindowHours,
      })
    },

    async syncGitLab(input?: GitLabSyncInput) {
      if (get().gitlabSyncState === 'syncing') {
        set({ gitlabSyncMessage: 'GitLab sync is already running.' })
        return
      }
      const settle = forThisWorkspace()
      set({
        gitlabSyncState: 'syncing',
        gitlabSyncMessage: 'Starting GitLab sync…',
        gitlabSyncProgress: undefined,
      })
      try {
        const result = await (input ? bridge.syncGitLab(input) : bridge.syncGitLab())
        const shown = settle(state => ({
          ...replaceConnection(result.connection)(state),
          gitlabProjects: result.projects,
          gitlabSyncState: 'idle',
          gitlabSyncProgress: undefined,
          gitlabSyncMessage: formatGitLabSyncMessage(result),
        }))
        if (shown) void rereadSetup(store, ['teams'])
      } catch (error) {
        const gitlabSyncMessage = failureText(error, 'Unable to sync GitLab.')
        if (isAlreadyRunning(gitlabSyncMessage)) settle({ gitlabSyncState: 'idle', gitlabSyncMessage })
        else settle({ gitlabSyncState: 'error', gitlabSyncProgress: undefined, gitlabSyncMessage })
      }
    },

    /** Tells what failed, if anything did. */
    async syncNow(): Promise<string | undefined> {
      if (get().syncNowRunning) return undefined
      const settle = forThisWorkspace()
      set({ syncNowRunning: true })
      if (firstSyncDue(get()) && get().syncState !== 'syncing' && !(await runJiraSync())) {
        settle({ syncNowRunning: false })
        return get().syncState === 'error' ? get().syncMessage : undefined
      }

      const before = get().syncStatus
      const checking: WorkspaceSyncStatus = {
        workspaceId: activeWorkspaceId(get()) ?? 'unknown',
        providers: [],
        recentRuns: [],
        ...before,
        freshness: 'checking',
      }
      settle({ syncMessage: 'Checking sync freshness...', syncStatus: checking })
      const stopsBefore = stops
      try {
        const status = await bridge.syncNow({ force: false })
        const shown = settle(({ syncState }) => ({
          syncMessage: stops === stopsBefore ? formatWorkspaceSyncStatus(status) : 'Sync stopped.',
          syncState: syncState === 'error' ? 'idle' : syncState,
        }))
        if (shown) takeSyncStatus(store, status)
        return undefined
      } catch (error) {
        const failure = failureText(error, 'Unable to sync workspace.')
        settle(({ syncStatus }) => ({
          syncState: 'error',
          syncProgress: undefined,
          syncMessage: failure,
          syncStatus: syncStatus === checking ? before : syncStatus,
        }))
        return failure
      } finally {
        settle({ syncNowRunning: false })
      }
    },

    async refreshGitLabProjects() {
      const settle = forThisWorkspace()
      /** The text of a sync's failure stays: it stands behind "GitLab sync failed". */
      const tell = (gitlabSyncMessage: string) =>
        settle(({ gitlabSyncState }) => (gitlabSyncState === 'error' ? {} : { gitlabSyncMessage }))
      try {
        const gitlabProjects = await bridge.refreshGitLabProjects()
        settle({ gitlabProjects })
        tell(`Loaded ${gitlabProjects.length} GitLab projects.`)
      } catch (error) {
        tell(failureText(error, 'Unable to refresh GitLab projects.'))
      }
    },

    /** Nothing is told of it here: a banner shows how it goes, and why it fails. */
    buildSemanticIndex() {
      bridge.backfillEmbeddings().catch(() => {})
    },

    cancelJiraSyncRun,
    cancelGitLabSyncRun,

    /** The rail has one button for whatever runs. */
    async cancelSync() {
      stops += 1
      await Promise.all([cancelJiraSyncRun(), cancelGitLabSyncRun()])
    },

    dismissGitLabFailure() {
      set({ gitlabSyncState: 'idle', gitlabSyncMessage: undefined })
    },

    takeSyncStatus(status: WorkspaceSyncStatus) {
      takeSyncStatus(store, status)
    },

    /** A sync that the page started reads its lists again on its answer, every other one here. */
    takeJiraProgress(progress: JiraSyncProgress) {
      const { syncState, syncNowRunning } = get()
      const isOfPagesAlone = progress.phase === 'confluence' && progress.percent === undefined
      // Pages that are read by themselves don't take the place of what Jira's own sync has counted.
      if (isOfPagesAlone && syncState === 'syncing') return
      // Nor do they make up for a failure of Jira's.
      if (progress.phase === 'confluence' && syncState === 'error' && !syncNowRunning) return
      set({ syncProgress: progress, syncMessage: progress.message })
      if (progress.phase !== 'complete' || get().syncState === 'syncing') return
      set({ syncState: 'idle' })
      void takeChanges(progress)
      void readSyncStatus(store)
    },

    takeGitLabProgress(progress: GitLabSyncProgress) {
      set(({ gitlabSyncState }) => ({
        gitlabSyncProgress: progress,
        gitlabSyncMessage: progress.message,
        // A new run: the failure of the one before it is no news any more.
        gitlabSyncState: gitlabSyncState === 'error' ? 'idle' : gitlabSyncState,
      }))
      if (progress.phase !== 'complete' || get().gitlabSyncState === 'syncing') return
      void rereadSetup(store, ['teams', 'gitlabProjects'])
      void readSyncStatus(store)
    },
  }
}
