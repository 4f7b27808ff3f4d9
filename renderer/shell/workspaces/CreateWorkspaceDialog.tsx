/*
 * Draws the form for a new workspace without keeping any state of its own. The draft comes in from
 * the owner, each edit goes out as a partial change, and the owner merges it and hands the result
 * back.
 */
import type { ThemeId } from '../../../shared/workspaces/themes'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Field } from '../../foundation/components/Field'
import { WorkspaceVisualPicker } from '../../foundation/components/WorkspaceVisualPicker'

/** A workspace as it is being made. */
export interface WorkspaceDraft {
  /**
   * Exactly as typed, spaces included; trimming is left to whoever creates the workspace.
   */
  name: string
  /**
   * Undefined while no icon is chosen.
   */
  icon?: string
  theme: ThemeId
}

interface CreateWorkspaceDialogProps {
  draft: WorkspaceDraft
  creating: boolean
  onChange: (change: Partial<WorkspaceDraft>) => void
  onClose: () => void
  onCreate: () => void
}

export function CreateWorkspaceDialog({
  draft,
  creating,
  onChange,
  onClose,
  onCreate,
}: CreateWorkspaceDialogProps) {
  // A name of spaces alone trims to an empty string and counts as missing. A creation under way
  // blocks the form as well.
  const incomplete = creating || !draft.name.trim()
  return (
    <Dialog
      label="Workspace"
      title="New workspace"
      note="A fresh silo for another client, employer, or personal project."
      onClose={onClose}
    >
      <form
        onSubmit={event => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault()
          // Tests the same condition as the button, so a submit event that gets here during a
          // creation doesn't start a second one.
          if (!incomplete) onCreate()
        }}
      >
        <div className="qm-dialog__body qm-scroll">
          <Field label="Name">
            <input
              className="qm-input"
              autoFocus
              placeholder="Acme Corp"
              value={draft.name}
              onChange={event => onChange({ name: event.target.value })}
            />
          </Field>
          <WorkspaceVisualPicker
            icon={draft.icon}
            theme={draft.theme}
            onIconChange={icon => onChange({ icon })}
            onThemeChange={theme => onChange({ theme })}
          />
        </div>
        <footer className="qm-dialog__foot">
          <Button onClick={onClose}>Cancel</Button>
          <Button type="submit" look="primary" busy={creating} disabled={incomplete}>
            Create
          </Button>
        </footer>
      </form>
    </Dialog>
  )
}
