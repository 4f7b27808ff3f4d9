/*
 * The dialog for a new Jira ticket, with its title, project, issue type and description. The draft
 * and its requests live in useNewTask, whose result is read here and handed on to TaskDescription,
 * so both work on the same record. What differs here is how one leaves: Cancel discards at once,
 * closing the dialog asks first if there is text, and closing during creation leaves the draft
 * alone.
 */
import './newTask.css'
import { Plus } from 'lucide-react'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Field } from '../../foundation/components/Field'
import { useConfirm } from '../../foundation/components/useConfirm'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { TaskDescription } from './TaskDescription'
import { type NewTaskInputs, useNewTask } from './useNewTask'

interface NewTaskDialogProps extends NewTaskInputs {
  onCancel: () => void
}

/** Creates a ticket in Jira. The assistant helps to get from its title to a description. */
export function NewTaskDialog({ onCancel, ...inputs }: NewTaskDialogProps) {
  const task = useNewTask(inputs)
  const { confirm, confirmation } = useConfirm()
  // True for requests to the assistant as well as for creation. The title is locked only during
  // creation, so it can still be edited while the assistant writes.
  const busy = task.step !== undefined

  function cancel() {
    // Removes the draft together with the record of a running request, so an answer that comes
    // later finds nothing to change. Without this the text would be back at the next opening.
    task.giveUp()
    onCancel()
  }

  /**
   * Asks first, since whoever closes the dialog by a slip would lose what they wrote. A ticket that is being created
   * arrives in Jira in any case, so then the dialog just closes.
   */
  async function dismiss() {
    // Must not discard the draft: if Jira refuses the ticket, the text and the failure are there
    // when the dialog is opened again. If it succeeds, the answer itself ends the draft.
    if (task.step === 'create') return onCancel()
    // Only a title or description that is more than blanks leads to the question. A chosen project
    // or issue type alone is given up without asking.
    const sure =
      !task.hasText ||
      (await confirm('Discard this task?', 'What you wrote is not in Jira yet, and will be lost.', 'Discard'))
    if (sure) cancel()
  }

  return (
    <>
      <Dialog
        className="new-task"
        label="New Task"
        title="Draft a Jira ticket"
        note="Start with a title, let the assistant draft the body, then review before creating it in Jira."
        closeDisabled={busy}
        onClose={dismiss}
      >
        {task.failure && <Banner tone="bad">{task.failure}</Banner>}
        <div className="qm-dialog__body qm-scroll">
          <Field label="Title">
            <input
              className="qm-input"
              autoFocus
              maxLength={255}
              placeholder="Short outcome or user problem"
              value={task.title}
              readOnly={task.step === 'create'}
              onChange={event => task.setTitle(event.target.value)}
            />
          </Field>
          <div className="new-task__kind">
            <Field label="Project">
              <SearchableSelect
                placeholder="Jira project"
                searchPlaceholder="Search projects…"
                value={task.projectId}
                options={inputs.jiraProjects.map(({ id, key, name }) => ({
                  value: id,
                  label: `${key} — ${name}`,
                }))}
                onChange={task.selectProject}
              />
            </Field>
            <Field label="Issue type">
              <SearchableSelect
                placeholder={task.loadingIssueTypes ? 'Loading…' : 'Issue type'}
                searchPlaceholder="Search types…"
                disabled={task.projectId === undefined || task.loadingIssueTypes}
                value={task.issueTypeId}
                options={task.issueTypes.map(({ id, name }) => ({ value: id, label: name }))}
                onChange={task.selectIssueType}
              />
            </Field>
          </div>
          <TaskDescription task={task} />
        </div>
        <footer className="qm-dialog__foot">
          <Button disabled={busy} onClick={cancel}>
            Cancel
          </Button>
          <Button
            look="primary"
            icon={Plus}
            busy={task.step === 'create'}
            disabled={busy || !task.canCreate}
            onClick={task.create}
          >
            Create in Jira
          </Button>
        </footer>
      </Dialog>
      {confirmation}
    </>
  )
}
