/*
 * Turns the app state into the actions that the palette offers at that moment. Each command pairs
 * a predicate over the state with a run function, which gets the app's actions only once the
 * command is chosen. The order of the table is the order in the result.
 */
import { viewHosts } from '../hosts/screens'
import type { AppState } from '../state/appState'
import { gitlabConnected, jiraConnected, openRouterConnected } from '../state/derive'
import type { CommandResult } from './commandResults'

/**
 * The kind is left out because it is the same for all commands and is added when they are offered.
 */
interface Command extends Omit<CommandResult, 'kind'> {
  offered: (state: AppState) => boolean
}

/** What the palette can start, each while it makes sense. */
const commands: Command[] = [
  {
    id: 'sync-jira',
    title: 'Sync Jira',
    subtitle: 'Sync all selected Jira spaces',
    // While a sync is running the command is gone, so it cannot be started twice from here.
    offered: state => jiraConnected(state) && state.syncState !== 'syncing',
    run: ({ runJiraSync }) => runJiraSync(),
  },
  {
    id: 'sync-gitlab',
    title: 'Sync GitLab',
    subtitle: 'Sync commits and merge requests',
    // Without the code view, nothing would show what the sync brings.
    offered: state =>
      viewHosts.code !== undefined && gitlabConnected(state) && state.gitlabSyncState !== 'syncing',
    run: ({ syncGitLab }) => syncGitLab(),
  },
  {
    id: 'refresh-docs',
    title: 'Refresh Docs',
    subtitle: 'Refresh Confluence pages',
    offered: state => jiraConnected(state) && state.docState !== 'loading',
    run: ({ refreshDocs }) => refreshDocs(),
  },
  {
    id: 'build-semantic-index',
    title: 'Build Semantic Index',
    subtitle: 'Embed tickets and docs for semantic search',
    offered: openRouterConnected,
    run: ({ buildSemanticIndex }) => buildSemanticIndex(),
  },
]

/**
 * The predicate is removed before the rest is spread, so callers get plain results. If nothing
 * fits the state, the list is empty.
 */
export function offeredCommands(state: AppState): CommandResult[] {
  return commands
    .filter(({ offered }) => offered(state))
    .map(({ offered: _, ...command }) => ({ kind: 'action', ...command }))
}
