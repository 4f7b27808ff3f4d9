/*
 * Lets the user rename, export, import over and delete the active workspace, and lists its slug
 * and connected providers. The changes go through `run`, which gets the work and the texts to
 * report. Its `running` flags disable the buttons, and its one `message`, whichever operation it
 * came from, appears in the Backup section.
 */
import { Download, Trash, Upload } from 'lucide-react'
import { providers } from '../../../shared/connections/providers'
import {
  DEFAULT_WORKSPACE_ID,
  type WorkspaceListItem,
  type WorkspaceSummary,
} from '../../../shared/workspaces/workspaces'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Field } from '../../foundation/components/Field'
import { Heading } from '../../foundation/components/Heading'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import { useStateOf } from '../../foundation/useStateOf'
import type { ShownConnection } from '../../model/ShownConnection'
import { useWorkspaceOperations } from './useWorkspaceOperations'

export interface SettingsWorkspacePanelProps {
  activeWorkspace: WorkspaceSummary
  workspaces: readonly WorkspaceListItem[]
  connections: readonly ShownConnection[]
  onRenameWorkspace: (workspaceId: string, name: string) => Promise<void>
  onExportWorkspace: (workspaceId: string) => Promise<void>
  /** Closes the settings once a workspace was imported. */
  onImportWorkspace: () => Promise<void>
  /** Never rejects: a notice tells of a failure. */
  onDeleteWorkspace: (workspaceId: string) => Promise<void>
}

export function SettingsWorkspacePanel({
  activeWorkspace: { id, name, slug },
  workspaces,
  connections,
  onRenameWorkspace,
  onExportWorkspace,
  onImportWorkspace,
  onDeleteWorkspace,
}: SettingsWorkspacePanelProps) {
  // The typed text belongs to id and name together, so two workspaces with the same name still
  // have different keys.
  const [editedName, setEditedName] = useStateOf(`${id} ${name}`, name)
  const { running, message, run } = useWorkspaceOperations(id)
  const { confirm, confirmation } = useConfirm()
  // The ref sits on the box around both backup buttons, which are disabled while bundling runs and
  // so can't hold the focus. The comparison gives a plain boolean even for an absent flag.
  const backup = useFocusAfterWork<HTMLDivElement>(running.bundling === true)
  // Only the comparison and the saved name are trimmed; the field keeps its spaces while one
  // types.
  const newName = editedName.trim()
  // Starts from `providers`, not from the connections: the names keep that list's order, and a
  // provider with two live connections is named once.
  const connected = providers.filter(provider =>
    connections.some(({ providerId, status }) => providerId === provider.id && status === 'connected'),
  )
  // Either the reason why deleting is barred, or false. The default workspace is tested first, so
  // its reason wins even when it is the only one. For another workspace in a list of two, `2 < 2`
  // is false, and it may be deleted.
  const keptBecause =
    id === DEFAULT_WORKSPACE_ID
      ? 'The default workspace cannot be deleted.'
      : workspaces.length < 2 && 'Create another workspace before deleting this one.'

  function rename() {
    // A blank name leaves the button enabled and is stopped here. 'Main ' trims to 'Main', so it
    // counts as unchanged if that is the current name.
    if (!newName || newName === name) return
    void run({
      operation: 'saving',
      carryOut: () => onRenameWorkspace(id, newName),
      done: 'Workspace renamed.',
      fallback: 'Unable to rename workspace.',
      workspaceId: id,
    })
  }

  function exportWorkspace() {
    // Shares 'bundling' with the import, so either one disables both buttons. No `done` text is
    // given, unlike for a rename.
    void run({
      operation: 'bundling',
      carryOut: () => onExportWorkspace(id),
      fallback: 'Unable to export workspace.',
      workspaceId: id,
    })
  }

  function importWorkspace() {
    // Carries no `workspaceId`, as the import doesn't act on the workspace that is shown.
    void run({
      operation: 'bundling',
      carryOut: onImportWorkspace,
      fallback: 'Unable to import workspace.',
    })
  }

  async function deleteWorkspace() {
    // `id` and `name` are those of the render in which the button was clicked. If another
    // workspace becomes active while the question is open, the deletion still goes to the one it
    // named.
    const sure = await confirm(
      `Delete workspace "${name}"?`,
      'All cached data, connections, and git mirrors in this workspace will be removed.',
      'Delete workspace',
    )
    if (!sure) return
    await run({
      operation: 'deleting',
      // This promise doesn't reject, so its end only says that the work is over, not that the
      // workspace is gone.
      carryOut: () => onDeleteWorkspace(id),
      fallback: 'Unable to delete workspace.',
      workspaceId: id,
    })
  }

  // The buttons wait for different work: saving the name for a save or a deletion, the backup
  // buttons for bundling or a deletion, and deleting for all three.
  return (
    <>
      <form
        className="settings-workspace__name"
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault()
          rename()
        }}
      >
        <Field label="Workspace name">
          <input
            className="qm-input"
            value={editedName}
            onChange={event => setEditedName(event.target.value)}
          />
        </Field>
        <Button
          type="submit"
          look="primary"
          busy={running.saving}
          disabled={running.saving || running.deleting || newName === name}
        >
          Save name
        </Button>
      </form>
      <dl className="settings-facts">
        <dt>Slug</dt>
        <dd className="key selectable">{slug}</dd>
        <dt>Connections</dt>
        <dd>{connected.map(provider => provider.name).join(', ') || 'None connected'}</dd>
      </dl>
      <section className="settings-block">
        <Heading
          level={4}
          label="Backup"
          title="Export / import"
          note="Export saves workspace settings and connection details to a JSON file, without credentials. Cached tickets, docs, and git data are not included — reconnect and sync after import."
        />
        <div ref={backup} className="settings-actions">
          <Button icon={Download} disabled={running.bundling || running.deleting} onClick={exportWorkspace}>
            Export workspace
          </Button>
          <Button icon={Upload} disabled={running.bundling || running.deleting} onClick={importWorkspace}>
            Import workspace
          </Button>
        </div>
        {message && (
          <Banner tone={message.failed ? 'bad' : 'ok'} boxed>
            {message.text}
          </Banner>
        )}
      </section>
      <section className="settings-block">
        <Heading
          level={4}
          label="Danger zone"
          title="Delete workspace"
          note={keptBecause || 'Removes all providers, cache, and local git mirrors for this workspace.'}
        />
        <div className="settings-actions">
          <Button
            look="danger"
            icon={Trash}
            busy={running.deleting}
            disabled={Boolean(keptBecause) || running.deleting || running.saving || running.bundling}
            onClick={deleteWorkspace}
          >
            Delete workspace
          </Button>
        </div>
      </section>
      {confirmation}
    </>
  )
}
