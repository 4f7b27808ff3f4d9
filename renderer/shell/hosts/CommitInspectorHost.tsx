/*
 * Shows the diff of the commit held in `commitInspector`, along with the tickets and merge
 * requests linked to it.
 */
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import { preferencesOf } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function CommitInspectorHost({ state, actions }: ShellProps) {
  const { commitInspector: inspected, commitLinkedItems: links } = state
  // Nothing is chosen yet, so a hint takes the panel's place.
  if (!inspected)
    return (
      <p className="panel__head development-head development-unchosen muted">
        Select a commit to view its diff.
      </p>
    )
  // The links are held apart from the diff and may be absent; the panel then gets undefined for
  // both lists.
  const { commit, diff, diffState, diffFailure } = inspected
  return (
    <CommitDiffPanel
      commit={commit}
      diffState={diffState}
      files={diff}
      diffFailure={diffFailure}
      linkedTickets={links?.tickets}
      linkedMergeRequests={links?.mergeRequests}
      repoLabel={state.gitlabProjects.find(({ id }) => id === commit.projectId)?.pathWithNamespace}
      themeId={preferencesOf(state).theme}
      onAskAgent={actions.handleAskAboutCommit}
      onOpenTicket={actions.openTicketDetail}
    />
  )
}
