import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'
import type {
  ConfluenceDocument,
  DocRelevanceResult,
  DocSummary,
} from '../../../shared/confluence/confluence'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import type { MergeRequest } from '../../../shared/gitlab/mergeRequests'
import type { Board, BoardColumn, Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'
import type { Comment, Ticket, TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import type { Team, TeamDetail } from '../../../shared/teams/teams'
import type { UserPreferences } from '../../../shared/workspaces/preferences'
import type { WorkspaceListItem, WorkspaceSummary } from '../../../shared/workspaces/workspaces'
import type { AgentAskRequest } from '../../assistant/rail/AgentAskRequest'
import type { CommitInspection } from '../../development/commits/useCommitInspection'
import type { CodeOpenRequest, CodeTab } from '../../development/DevelopmentView'
import type { MirrorWork } from '../../development/repositories/mirrorBatch'
import type { SettingsTab } from '../../settings/settingsTabs'
import type { ViewId } from '../views'

export interface ReadyRoot {
  status: 'ready'
  connections: ConnectionSummary[]
  activeWorkspace: WorkspaceSummary
  workspaces: WorkspaceListItem[]
}

/** The lists of the active workspace, as the back end mirrors them. */
export interface WorkspaceScopedData {
  tickets: Ticket[]
  projects: Project[]
  sprints: Sprint[]
  boards: Board[]
  boardColumns: BoardColumn[]
  docs: DocSummary[]
  gitlabProjects: GitLabProject[]
  teams: Team[]
  brainstormSessions: BrainstormSession[]
}

/** What is chosen, loaded and under way in one workspace. It starts afresh with each. */
export interface WorkspaceState {
  /** The last space that had tickets to show. Until the user chooses one it stays, however many another one gets. */
  shownJiraSpaceId?: string
  /** A large workspace opens before all of its tickets are listed. */
  ticketsToCome: boolean
  /** What Jira has told may be missing in the lists, or out of date. The next sync has all of them read again. */
  isBehindJira: boolean
  selectedTicketId?: string
  /** The ticket that was opened or moved last. The selected one may be the page's own choice, which no list marks. */
  visitedTicketId?: string
  ticketDrawerOpen: boolean
  selectedSprintId?: string
  selectedBoardId?: string
  selectedDocId?: string
  /** The page opened last. It may lie outside the list: a ticket also leads to older pages and to other spaces. */
  openedDocId?: string

  comments: Comment[]
  commentState: LoadState
  commentMessage?: string
  documentsById: Record<string, ConfluenceDocument>
  docState: LoadState
  docMessage?: string
  projectState: LoadState
  /** The projects to be synced as last asked for, until the answer is there. */
  intendedProjectIds?: string[]
  activeTeamDetail?: TeamDetail
  /** Why `activeTeamDetail` is missing. */
  activeTeamFailure?: string
  rankedLinkedDocs: DocRelevanceResult[]

  /** The Jira sync that the page started; a failed "Sync now" leaves an error here as well. */
  syncState: RunState
  syncMessage?: string
  syncProgress?: JiraSyncProgress
  gitlabSyncState: RunState
  gitlabSyncMessage?: string
  gitlabSyncProgress?: GitLabSyncProgress
  /** Clones and pulls of repositories, which go on when the code view is left. */
  mirrorWork: MirrorWork
  syncStatus?: WorkspaceSyncStatus
  syncNowRunning: boolean

  boardMoveTicket?: Ticket
  boardMoveMetadata?: TicketEditMetadata
  boardMoveState: 'idle' | 'loading' | 'saving' | 'error'
  boardMoveMessage?: string
  boardMoveTargetStatusIds?: string[]
  boardMessage?: { kind: 'success' | 'error'; text: string }

  activeCodeTab: CodeTab
  codeOpenRequest?: CodeOpenRequest
  commitInspector?: CommitInspection
  commitLinkedItems?: { tickets: Ticket[]; mergeRequests: MergeRequest[] }

  /** A question for the assistant, until it takes it. */
  agentAskRequest?: AgentAskRequest
  /** Whose tickets the backlog is to show, until it does so. */
  backlogPerson?: { id: string }
  /** A brainstorm to be opened, until its view does so. */
  brainstormOpenRequest?: { sessionId: string; nonce: number }
}

/** How the shell stands, whichever workspace it shows. */
interface ShellState {
  activeView: ViewId
  dashboardTab: 'overview' | 'risk'
  railCollapsed: boolean
  agentRailOpen: boolean
  /** Somebody has opened the assistant to type there, and the keyboard has yet to move to it. */
  agentRailCalled: boolean
  agentRailWidth: number
  /** Set once the user has dragged its edge. */
  ticketDrawerWidth?: number
  commandPaletteOpen: boolean
  newTaskDialogOpen: boolean
  settingsModalOpen: boolean
  settingsTab: SettingsTab
  settingsFocusProvider?: string
  /** The provider whose wizard takes the place of the settings' tabs. */
  settingsConnectionProvider?: string
  /** The provider whose wizard lies over the page. */
  connectionWizard?: WizardProvider
  standupPresentationActive: boolean

  /** Whether the assistant was open before the brainstorm that is shown closed it. */
  agentRailBeforeBrainstorm?: boolean
  appNotice?: AppNotice
  /** Whether somebody is signed in to QuartzMill Cloud; absent until that was asked. */
  cloudAccount?: CloudAuthState
  /** How setup sync stands, for somebody who is signed in; absent until that was asked. */
  setupSync?: CloudSetupSyncStatus
  /** Why the last thing that was asked of setup sync wasn't done. */
  setupSyncFailure?: string
}

interface AppNotice {
  kind: 'info' | 'error'
  text: string
  /** The workspace that it is about, which is named while another one is shown. The notice goes with it. */
  workspaceId?: string
  /** The keys of what the text goes on to name, for as long as it is unsaved. */
  unsaved?: readonly string[]
  /** The keys of what somebody wrote that has no place any more. */
  homeless?: readonly string[]
}

export interface AppState extends WorkspaceScopedData, WorkspaceState, ShellState {
  root: { status: 'loading' } | ReadyRoot | { status: 'error'; message: string }
  workspaceSwitchState: 'idle' | 'switching'
  preferences?: UserPreferences
  /** Changes of preferences that are shown already, but not yet confirmed. */
  unsavedPreferences: Partial<UserPreferences>[]
}

export type LoadState = 'idle' | 'loading' | 'error'
export type RunState = 'idle' | 'syncing' | 'error'
export type WizardProvider = 'jira' | 'gitlab' | 'openrouter'

export const initialWorkspaceLists: WorkspaceScopedData = {
  tickets: [],
  projects: [],
  sprints: [],
  boards: [],
  boardColumns: [],
  docs: [],
  gitlabProjects: [],
  teams: [],
  brainstormSessions: [],
}

/** Names every field, so that a new one can't outlive its workspace by oversight. */
export const initialWorkspaceState: { [Field in keyof Required<WorkspaceState>]: WorkspaceState[Field] } = {
  shownJiraSpaceId: undefined,
  ticketsToCome: false,
  isBehindJira: false,
  selectedTicketId: undefined,
  visitedTicketId: undefined,
  ticketDrawerOpen: false,
  selectedSprintId: undefined,
  selectedBoardId: undefined,
  selectedDocId: undefined,
  openedDocId: undefined,
  comments: [],
  commentState: 'idle',
  commentMessage: undefined,
  documentsById: {},
  docState: 'idle',
  docMessage: undefined,
  projectState: 'idle',
  intendedProjectIds: undefined,
  activeTeamDetail: undefined,
  activeTeamFailure: undefined,
  rankedLinkedDocs: [],
  syncState: 'idle',
  syncMessage: undefined,
  syncProgress: undefined,
  gitlabSyncState: 'idle',
  gitlabSyncMessage: undefined,
  gitlabSyncProgress: undefined,
  mirrorWork: { working: false },
  syncStatus: undefined,
  syncNowRunning: false,
  boardMoveTicket: undefined,
  boardMoveMetadata: undefined,
  boardMoveState: 'idle',
  boardMoveMessage: undefined,
  boardMoveTargetStatusIds: undefined,
  boardMessage: undefined,
  activeCodeTab: 'repositories',
  codeOpenRequest: undefined,
  commitInspector: undefined,
  commitLinkedItems: undefined,
  agentAskRequest: undefined,
  backlogPerson: undefined,
  brainstormOpenRequest: undefined,
}

export const initialAppState: AppState = {
  ...initialWorkspaceLists,
  ...initialWorkspaceState,
  root: { status: 'loading' },
  workspaceSwitchState: 'idle',
  unsavedPreferences: [],
  activeView: 'dashboard',
  dashboardTab: 'overview',
  railCollapsed: false,
  agentRailOpen: false,
  agentRailCalled: false,
  agentRailWidth: 330,
  commandPaletteOpen: false,
  newTaskDialogOpen: false,
  settingsModalOpen: false,
  settingsTab: 'appearance',
  standupPresentationActive: false,
}
