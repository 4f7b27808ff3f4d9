import { memo, useMemo } from 'react'
import { DevelopmentView } from '../../development/DevelopmentView'
import { gitlabConnected, jiraConnected } from '../state/derive'
import { CommitInspectorHost } from './CommitInspectorHost'
import type { ShellProps } from './ShellProps'

const Development = memo(DevelopmentView)

export function CodeHost({ state, actions }: ShellProps) {
  const { commitInspector, commitLinkedItems, gitlabProjects, gitlabSyncProgress, preferences } = state
  const syncMessage = state.gitlabSyncMessage ?? gitlabSyncProgress?.message
  // The progress of a sync changes the state many times a second; the commits need not be drawn for it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the inspector shows nothing else of the state
  const inspectorPanel = useMemo(
    () => <CommitInspectorHost state={state} actions={actions} />,
    [commitInspector, commitLinkedItems, gitlabProjects, preferences, actions],
  )
  return (
    <Development
      gitlabConnected={gitlabConnected(state)}
      jiraConnected={jiraConnected(state)}
      projects={state.gitlabProjects}
      syncState={state.gitlabSyncState}
      syncMessage={syncMessage}
      // The page tells its own syncs in other words once they have ended.
      syncsByItself={syncMessage === gitlabSyncProgress?.message}
      mirrorWork={state.mirrorWork}
      initialRequest={state.codeOpenRequest}
      inspectorPanel={inspectorPanel}
      onCommitInspect={actions.handleCommitInspect}
      onActiveTabChange={actions.setActiveCodeTab}
      onSync={actions.syncGitLab}
      onRefreshProjects={actions.refreshGitLabProjects}
      onSetSelectedProjects={actions.setSelectedGitLabProjects}
      onMirror={actions.mirrorProject}
      onMirrorBatch={actions.mirrorProjects}
      onDismissMirrorMessage={actions.dismissMirrorMessage}
      onDismissMirrorBatch={actions.dismissMirrorBatch}
    />
  )
}
