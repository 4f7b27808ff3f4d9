import { filterBoardsByTicketMembership } from '../../../shared/jira/filterBoardsByTicketMembership'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { defaultPreferences, type UserPreferences } from '../../../shared/workspaces/preferences'
import { pickActiveSprint } from '../../model/activeSprint'
import type { ShownConnection } from '../../model/ShownConnection'
import {
  filterByProjectId,
  filterDocsBySpace,
  filterTicketsByProject,
  listConfluenceSpaceOptions,
  listJiraSpaceOptions,
  resolveConfluenceSpaceSelection,
  resolveJiraSpaceSelection,
} from '../../model/spaces'
import { resolveTeamForSpace } from '../../model/teamMembers'
import type { AppState, ReadyRoot } from './appState'
import { buildInboxSections, listAssigneeOptions } from './inbox'

const HOUR_MS = 3_600_000

type Read<Value> = (state: AppState) => Value

/** Computes anew only when an input has changed: until then a view is handed the very same list. */
function derived<Inputs extends unknown[], Value>(
  inputs: { [Key in keyof Inputs]: Read<Inputs[Key]> },
  compute: (...values: Inputs) => Value,
): Read<Value> {
  let last: { values: Inputs; value: Value } | undefined
  return state => {
    const values = inputs.map(read => read(state)) as Inputs
    if (!last || values.some((value, index) => value !== last?.values[index]))
      last = { values, value: compute(...values) }
    return last.value
  }
}

/** Hands out the earlier list while its items are the same: other spaces' tickets change nothing for a view. */
function keepingSame<Item>(read: Read<Item[]>): Read<Item[]> {
  let last: Item[] = []
  return state => {
    const list = read(state)
    const isSame =
      list === last || (list.length === last.length && list.every((item, at) => item === last[at]))
    if (!isSame) last = list
    return last
  }
}

const tickets: Read<AppState['tickets']> = state => state.tickets
const projects: Read<AppState['projects']> = state => state.projects
const docs: Read<AppState['docs']> = state => state.docs

export function preferencesOf(state: AppState): UserPreferences {
  return state.preferences ?? defaultPreferences
}

export function readyRoot({ root }: AppState): ReadyRoot | undefined {
  return root.status === 'ready' ? root : undefined
}

export function activeWorkspaceId(state: AppState): string | undefined {
  return readyRoot(state)?.activeWorkspace.id
}

function isConnected(providerId: string): Read<boolean> {
  return state =>
    readyRoot(state)?.connections.some(
      connection => connection.providerId === providerId && connection.status === 'connected',
    ) ?? false
}

export const jiraConnected = isConnected('jira')
export const gitlabConnected = isConnected('gitlab')
export const openRouterConnected = isConnected('openrouter')

export function lastSyncedAt(state: AppState, providerId: string): string | undefined {
  return readyRoot(state)?.connections.find(connection => connection.providerId === providerId)?.lastSyncedAt
}

/** The connections as far as their syncs tell: nobody takes a service for connected that can't be reached. */
export const shownConnections = derived(
  [
    state => readyRoot(state)?.connections,
    state => state.syncStatus?.providers,
    ({ syncState, syncProgress, syncMessage = '' }) =>
      // With progress, another sync has begun since the failure, and the message tells its steps.
      syncState === 'error' ? (syncProgress ? '' : syncMessage) : undefined,
    ({ gitlabSyncState, gitlabSyncMessage = '' }) =>
      gitlabSyncState === 'error' ? gitlabSyncMessage : undefined,
  ],
  (connections = [], providers = [], jiraFailure, gitlabFailure): ShownConnection[] => {
    const failures = new Map<string, string | undefined>(
      providers.flatMap(({ providerId, freshness, errorMessage }) =>
        freshness === 'needs_attention' ? [[providerId, errorMessage]] : [],
      ),
    )
    if (jiraFailure !== undefined) failures.set('jira', jiraFailure)
    if (gitlabFailure !== undefined) failures.set('gitlab', gitlabFailure)
    return connections.map(connection =>
      failures.has(connection.providerId)
        ? { ...connection, syncFails: true, syncFailure: failures.get(connection.providerId) }
        : connection,
    )
  },
)

export function workspaceNeedsSetup(state: AppState): boolean {
  return state.root.status === 'ready' && !(jiraConnected(state) && gitlabConnected(state))
}

export function canSync(state: AppState): boolean {
  return jiraConnected(state) || gitlabConnected(state)
}

/** The back end syncs projects that are ticked, and only a Jira sync finds the first ones. */
export function firstSyncDue(state: AppState): boolean {
  const { projects, tickets } = state
  return jiraConnected(state) && tickets.length === 0 && !projects.some(({ selected }) => selected)
}

/** Why a sync of a connected Jira brings nothing. */
export function restReason(state: AppState): string | undefined {
  const { projects, syncStatus } = state
  const jira = syncStatus?.providers.find(({ providerId }) => providerId === 'jira')
  if (jiraConnected(state) && projects.length === 0 && jira?.freshness === 'up_to_date')
    return 'Jira shows no spaces to this account.'
  const isResting = jiraConnected(state) && projects.length > 0 && !projects.some(({ selected }) => selected)
  return isResting && !firstSyncDue(state) ? 'No Jira space is included in the sync.' : undefined
}

/** What a workspace is called, unless it is the one that is shown. */
export function nameElsewhere(state: AppState, workspaceId: string | undefined): string | undefined {
  const isShown = workspaceId === activeWorkspaceId(state)
  return isShown ? undefined : readyRoot(state)?.workspaces.find(({ id }) => id === workspaceId)?.name
}

/** Whether a sync runs that was begun on this page, which waits for its answer. */
export function awaitsSync({ syncNowRunning, syncState, gitlabSyncState }: AppState): boolean {
  return syncNowRunning || syncState === 'syncing' || gitlabSyncState === 'syncing'
}

export function syncBusy(state: AppState): boolean {
  const freshness = state.syncStatus?.freshness
  return awaitsSync(state) || freshness === 'syncing' || freshness === 'checking'
}

/** What a sync is doing while there are no tickets yet: then it is the news that every view has. */
export function firstSyncStep(state: AppState): string | undefined {
  if (state.ticketsToCome && scopedTickets(state).length === 0) return 'Loading tickets…'
  return state.tickets.length === 0 && syncBusy(state) ? (state.syncMessage ?? 'Starting sync…') : undefined
}

/** Why there are no tickets yet: every view would advise a sync, as if none had been tried. */
export function firstSyncFailure(state: AppState): string | undefined {
  if (!jiraConnected(state) || state.tickets.length > 0 || syncBusy(state)) return undefined
  if (state.syncState === 'error') return state.syncMessage
  const jira = state.syncStatus?.providers.find(({ providerId }) => providerId === 'jira')
  return jira?.freshness === 'needs_attention' ? jira.errorMessage : undefined
}

/** All projects with the ticks that were set last, also while the back end has yet to store them. */
export const tickedProjects = derived([projects, state => state.intendedProjectIds], (all, intendedIds) =>
  intendedIds ? all.map(project => ({ ...project, selected: intendedIds.includes(project.id) })) : all,
)

export const jiraSpaceOptions = derived([projects], listJiraSpaceOptions)
export const confluenceSpaceOptions = derived([docs], listConfluenceSpaceOptions)

export const activeJiraSpaceId = derived(
  [projects, tickets, state => state.preferences?.activeJiraSpaceId, state => state.shownJiraSpaceId],
  (all, mirrored, chosenId, shownId) =>
    resolveJiraSpaceSelection(all, mirrored, all.some(({ id }) => id === chosenId) ? chosenId : shownId),
)
export const activeConfluenceSpaceId = derived(
  [docs, state => state.preferences?.activeConfluenceSpaceId],
  resolveConfluenceSpaceSelection,
)

/** The shown space alone, as the list that views take. */
export const activeProjects = derived([projects, activeJiraSpaceId], (all, activeId) =>
  all.filter(({ id }) => id === activeId),
)
export const scopedTickets = keepingSame(derived([tickets, activeJiraSpaceId], filterTicketsByProject))
/** Tickets for the questions that the assistant suggests. */
export const suggestionTicketKeys = derived([scopedTickets], all => all.slice(0, 3).map(({ key }) => key))
export const scopedDocs = derived([docs, activeConfluenceSpaceId], filterDocsBySpace)
export const scopedSprints = derived([state => state.sprints, activeJiraSpaceId], filterByProjectId)
const scopedBoards = derived([state => state.boards, activeJiraSpaceId], filterByProjectId)
export const visibleBoards = keepingSame(
  derived([scopedBoards, tickets, activeJiraSpaceId], filterBoardsByTicketMembership),
)

export const activeTeam = derived([state => state.teams, activeJiraSpaceId], resolveTeamForSpace)

/** Worked out each time: a sprint begins and ends without any list changing. */
export function activeSprint(state: AppState) {
  return pickActiveSprint(scopedSprints(state))
}

export function selectedSprint(state: AppState) {
  return scopedSprints(state).find(({ id }) => id === state.selectedSprintId) ?? activeSprint(state)
}

export const sprintTickets = derived([scopedTickets, selectedSprint], (all, sprint) =>
  all.filter(ticket => sprint && ticket.sprint?.id === sprint.id),
)
/** How many tickets the selected sprint's end found unfinished. */
export const movedOnCount = derived(
  [scopedTickets, selectedSprint],
  (all, sprint) =>
    all.filter(ticket => sprint?.state === 'closed' && ticket.formerSprintIds?.includes(sprint.id)).length,
)
export const activeSprintTickets = derived([scopedTickets, activeSprint], (all, sprint) =>
  all.filter(ticket => sprint && ticket.sprint?.id === sprint.id),
)

/** The ticket that a person has opened. The selected one may be the page's own choice. */
export const openTicketId: Read<string | undefined> = ({ ticketDrawerOpen, selectedTicketId }) =>
  ticketDrawerOpen ? selectedTicketId : undefined

/** Jira shows the customers of a service project each comment that comes by its API. */
export function customersRead({ projects }: AppState, { projectId }: Pick<Ticket, 'projectId'>): boolean {
  return projects.some(({ id, projectTypeKey }) => id === projectId && projectTypeKey === 'service_desk')
}

export const selectedTicket = derived([tickets, state => state.selectedTicketId], (all, id) =>
  all.find(ticket => ticket.id === id),
)

/** Read from the loaded documents, so that it is never another document than the selected one. */
export function selectedDocument({ documentsById, selectedDocId }: AppState) {
  return selectedDocId ? documentsById[selectedDocId] : undefined
}

/** Worked out again with each full hour: tickets get stuck, and stop being recent, without any of them changing. */
export const inboxSections = derived(
  [scopedTickets, state => state.preferences?.myJiraUserId, () => Math.floor(Date.now() / HOUR_MS)],
  (all, myJiraUserId, hour) => buildInboxSections(all, myJiraUserId, hour * HOUR_MS),
)
/** Looked for in all spaces: people may have no ticket in the shown one. */
export const whoIAm = derived([tickets, state => state.preferences?.myJiraUserId], (all, myJiraUserId) =>
  myJiraUserId ? all.find(({ assignee }) => assignee?.id === myJiraUserId)?.assignee : undefined,
)
export const assigneeOptions = derived([scopedTickets], listAssigneeOptions)

/** Whether somebody is signed in, as far as is known while the cloud can't be reached. */
export function isSignedInToCloud({ cloudAccount }: Pick<AppState, 'cloudAccount'>): boolean {
  if (cloudAccount?.status === 'offline') return cloudAccount.device !== undefined
  return cloudAccount?.status === 'signed_in'
}
