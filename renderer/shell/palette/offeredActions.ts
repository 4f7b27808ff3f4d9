/*
 * Lists the syncs and refreshes that fit the current state, as plain data for the palette. Each
 * entry has a predicate over the app state, and only entries whose predicate holds are turned into
 * results.
 */
import { viewHosts } from '../hosts/screens'
import type { AppState } from '../state/appState'
import { gitlabConnected, jiraConnected } from '../state/derive'
import type { ActionResult } from './commandResults'

interface CommandAction {
  id: string
  title: string
  subtitle: string
  offered: (state: AppState) => boolean
}

/** What the palette can start, each while it makes sense. */
const commandActions: CommandAction[] = [
  {
    id: 'sync-jira',
    title: 'Sync Jira',
    subtitle: 'Sync all selected Jira spaces',
    // A running sync takes its own entry off the list, so the palette cannot start it a second
    // time meanwhile.
    offered: state => jiraConnected(state) && state.syncState !== 'syncing',
  },
  {
    id: 'sync-gitlab',
    title: 'Sync GitLab',
    subtitle: 'Sync commits and merge requests',
    // What it brings is shown by the code view.
    offered: state =>
      viewHosts.code !== undefined && gitlabConnected(state) && state.gitlabSyncState !== 'syncing',
  },
  {
    id: 'refresh-docs',
    title: 'Refresh Docs',
    subtitle: 'Refresh Confluence pages',
    // Depends on the Jira connection; no separate one for Confluence is checked.
    offered: state => jiraConnected(state) && state.docState !== 'loading',
  },
]

export function offeredActions(state: AppState): ActionResult[] {
  // Names the fields one by one, which leaves the predicate out of the result.
  return commandActions
    .filter(({ offered }) => offered(state))
    .map(({ id, title, subtitle }) => ({ kind: 'action', id, title, subtitle }))
}
