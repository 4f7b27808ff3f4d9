/*
 * Shows the dialog for a new task, offering only the selected Jira projects.
 */
import { NewTaskDialog } from '../../work/newTask/NewTaskDialog'
import { activeJiraSpaceId, activeWorkspaceId } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function NewTaskHost({ state, actions }: ShellProps) {
  if (!state.newTaskDialogOpen) return null
  const workspaceId = activeWorkspaceId(state)
  // Key and draft both carry the workspace id, so a text begun in one workspace doesn't turn up in
  // another.
  return (
    <NewTaskDialog
      key={workspaceId}
      draftKey={`new task ${workspaceId}`}
      jiraProjects={state.projects.filter(({ selected }) => selected)}
      defaultProjectId={activeJiraSpaceId(state)}
      onCancel={actions.closeNewTask}
      onCreate={actions.createTicket}
    />
  )
}
