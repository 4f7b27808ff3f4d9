/*
 * Sets up the shell's store and actions for tests, on top of a back end that lives in memory.
 * `openShell` makes the stub bridge, starts the store from the bootstrap of "home" and binds the
 * actions to it. A test passes only the answers and state fields it cares about; the rest stays
 * quiet and empty.
 */
import type { QuartzMillBridge } from '../../../shared/contract'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { connectionOf, statusOf } from '../../model/testing/connections'
import { createActions } from '../actions'
import { applyBootstrap } from '../state/applyBootstrap'
import type { AppState } from '../state/appState'
import { createAppStore } from '../state/appStore'

/**
 * The two workspaces are the same whatever `id` is, so an id other than "home" or "client" is
 * active without being listed. `fields` replaces whole top-level entries and merges nothing inside
 * them.
 */
export function bootstrapOf(id: string, fields: Partial<Bootstrap> = {}): Bootstrap {
  const workspaces = ['home', 'client'].map(each => ({
    id: each,
    name: each,
    slug: each,
    jiraConnected: true,
    gitlabConnected: true,
    openRouterConnected: false,
    elevenLabsConnected: false,
  }))
  return {
    preferences: defaultPreferences,
    appPreferences: defaultPreferences,
    workspacePreferences: defaultPreferences,
    activeWorkspace: { id, name: id, slug: id },
    workspaces,
    connections: [connectionOf('jira', id), connectionOf('gitlab', id)],
    platform: 'linux',
    appVersion: '0.0.0',
    ...fields,
  }
}

/**
 * Methods that answer with an empty list unless a test says otherwise.
 */
const emptyLists = [
  'listJiraTickets',
  'listJiraProjects',
  'listJiraSprints',
  'listJiraBoards',
  'listJiraBoardColumns',
  'listConfluenceDocs',
  'listGitLabProjects',
  'listTeams',
  'listBrainstormSessions',
  'listJiraComments',
  'searchConfluenceDocs',
  'getRelatedItemsForTicket',
  'listRiskFlags',
  'listAgentProposals',
  'getRelatedItemsForTicket',
  'listAgentMessages',
  'listAgentConversations',
  'listOpenRouterModels',
]
/**
 * Subscriptions that never call their listener. Each returns a function that does nothing, so that
 * callers can unsubscribe as usual.
 */
const events = [
  'onSyncStatusChanged',
  'onJiraSyncProgress',
  'onGitLabSyncProgress',
  'onLongTaskProgress',
  'onAgentTurnProgress',
]

/** A back end that shows the workspace "home", and answers as the test says. */
export function stubBridge(answers: Partial<QuartzMillBridge> = {}): QuartzMillBridge {
  const quiet: object = {
    ...Object.fromEntries(emptyLists.map(method => [method, async () => []])),
    ...Object.fromEntries(events.map(method => [method, () => () => {}])),
    listConnections: async () => bootstrapOf('home').connections,
    listWorkspaces: async () => bootstrapOf('home').workspaces,
    getTicketTruth: async () => undefined,
    getSyncStatus: async () => statusOf('up_to_date'),
    bootstrap: async () => bootstrapOf('home'),
    // Answers with the bootstrap of the workspace asked for, so a test can switch to "client"
    // without a stub of its own.
    setActiveWorkspace: async (workspaceId: string) => bootstrapOf(workspaceId),
  }
  // The order decides who wins: answers replace the quiet defaults, but `inWorkspace` and
  // `showsWorkspace` come last and can't be replaced. `inWorkspace` returns this same bridge, so a
  // test's answers hold in whichever workspace a call is made.
  const bridge = { ...quiet, ...answers, inWorkspace: () => bridge, showsWorkspace() {} } as QuartzMillBridge
  return bridge
}

/** A shell without a page. */
export function openShell(answers: Partial<QuartzMillBridge> = {}, state: Partial<AppState> = {}) {
  const bridge = stubBridge(answers)
  // `state` is spread last and so overrides what the bootstrap gave. It is the starting state: no
  // action has run yet.
  const store = createAppStore(bridge, { ...applyBootstrap(bootstrapOf('home')), ...state })
  return { store, actions: createActions(store) }
}
