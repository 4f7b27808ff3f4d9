import type { QuartzMillBridge } from '../../../shared/contract'
import type { AppState, WorkspaceScopedData } from './appState'
import { initialWorkspaceState } from './appState'

/** How each list of a workspace is read. */
const workspaceLists: {
  [Name in keyof WorkspaceScopedData]: (bridge: QuartzMillBridge) => Promise<WorkspaceScopedData[Name]>
} = {
  tickets: bridge => bridge.listJiraTickets(),
  projects: bridge => bridge.listJiraProjects(),
  sprints: bridge => bridge.listJiraSprints(),
  boards: bridge => bridge.listJiraBoards(),
  boardColumns: bridge => bridge.listJiraBoardColumns(),
  docs: bridge => bridge.listConfluenceDocs(),
  gitlabProjects: bridge => bridge.listGitLabProjects(),
  teams: bridge => bridge.listTeams(),
  brainstormSessions: bridge => bridge.listBrainstormSessions(),
}

type ListName = keyof WorkspaceScopedData

/** What a Jira sync brings up to date. */
export const jiraLists = ['tickets', 'projects', 'sprints', 'boards', 'boardColumns'] as const

export async function readLists<Name extends ListName>(
  bridge: QuartzMillBridge,
  names: readonly Name[],
): Promise<Pick<WorkspaceScopedData, Name>> {
  const lists = await Promise.all(names.map(async name => [name, await workspaceLists[name](bridge)]))
  return Object.fromEntries(lists)
}

/** With how many tickets a workspace opens: as many as the back end sends in one message. */
export const FIRST_TICKETS = 500

/**
 * What a workspace opens with: of its tickets, the first of the space that it shows, or all if that has none.
 * Repositories that can't be listed don't keep it from opening: `onMissing` takes why.
 */
export async function loadFirstLists(
  bridge: QuartzMillBridge,
  onMissing: (error: unknown) => void,
): Promise<WorkspaceScopedData> {
  const { tickets: _, gitlabProjects: readRepositories, ...others } = workspaceLists
  const [tickets, gitlabProjects, lists] = await Promise.all([
    bridge
      .listJiraTickets({ ofShownSpace: true, limit: FIRST_TICKETS })
      .then(shown => (shown.length > 0 ? shown : bridge.listJiraTickets())),
    readRepositories(bridge).catch(error => {
      onMissing(error)
      return []
    }),
    readLists(bridge, Object.keys(others) as (keyof typeof others)[]),
  ])
  return { ...lists, gitlabProjects, tickets }
}

export function loadWorkspaceScopedData(bridge: QuartzMillBridge): Promise<WorkspaceScopedData> {
  return readLists(bridge, Object.keys(workspaceLists) as ListName[])
}

/** The back end lists what changed last first, so that is what opens. */
export function applyWorkspaceScopedData(lists: WorkspaceScopedData): Partial<AppState> {
  return {
    ...initialWorkspaceState,
    ...lists,
    selectedTicketId: lists.tickets[0]?.id,
    selectedDocId: lists.docs[0]?.id,
  }
}
