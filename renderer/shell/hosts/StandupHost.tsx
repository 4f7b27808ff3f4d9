/*
 * Picks from the shell's state and actions what the standup view takes, and draws the view with
 * it. The selectors find the active team, projects and tickets, while most actions are passed on
 * as they are. Only two callbacks are made here, and both are kept between renders because the
 * view is memoized.
 */
import { memo, useCallback } from 'react'
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import { StandupView, type StandupViewProps } from '../../standups/StandupView'
import {
  activeJiraSpaceId,
  activeProjects,
  activeTeam,
  activeWorkspaceId,
  preferencesOf,
  readyRoot,
  scopedTickets,
} from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * Memo compares the props one by one, so a callback made inline in the host would draw the whole
 * standup anew at each change of the state.
 */
const Standup = memo(StandupView)

export function StandupHost({ state, actions }: ShellProps) {
  const { gitlabProjects } = state
  const { theme } = preferencesOf(state)
  // A commit whose project isn't in gitlabProjects gets no repoLabel, but its panel is drawn all
  // the same.
  const renderCommit = useCallback<StandupViewProps['renderCommit']>(
    open => (
      <CommitDiffPanel
        {...open}
        repoLabel={gitlabProjects.find(({ id }) => id === open.commit.projectId)?.pathWithNamespace}
        themeId={theme}
      />
    ),
    [gitlabProjects, theme],
  )
  const workspaceId = activeWorkspaceId(state)
  // The workspace is fixed when the callback is made, so the news belongs to the workspace it
  // arose in.
  const tellLoss = useCallback(
    (text: string) => actions.tellNews(workspaceId, { kind: 'error', text }),
    [actions, workspaceId],
  )
  return (
    <Standup
      team={activeTeam(state)}
      teamDetail={state.activeTeamDetail}
      teamFailure={state.activeTeamFailure}
      activeJiraSpaceId={activeJiraSpaceId(state)}
      projects={activeProjects(state)}
      connections={readyRoot(state)?.connections ?? []}
      gitlabProjects={gitlabProjects}
      tickets={scopedTickets(state)}
      isSyncingJira={state.syncState === 'syncing'}
      isSyncingGitLab={state.gitlabSyncState === 'syncing'}
      onRefreshTeams={actions.refreshTeams}
      onSyncJiraProject={actions.syncTeamProject}
      onSyncGitLab={actions.syncGitLab}
      onPresentationActiveChange={actions.setStandupPresentationActive}
      onLoss={tellLoss}
      renderCommit={renderCommit}
    />
  )
}
