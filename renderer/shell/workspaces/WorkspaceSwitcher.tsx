/*
 * Lets the user switch workspace, create one, open its settings and pick its Jira or docs space,
 * all from one menu. Choices go straight out through the callbacks; only the open dialogs, the
 * draft and the running creation are kept here. The two kinds of space share one table, from which
 * both the footer actions and the picker are made. The draft lives here rather than in the dialog,
 * so it outlasts closing it.
 */
import './workspaceSwitcher.css'
import { FileText, FolderKanban, Plus, Settings } from 'lucide-react'
import { useState } from 'react'
import type { ThemeId } from '../../../shared/workspaces/themes'
import type { WorkspaceListItem, WorkspaceSummary } from '../../../shared/workspaces/workspaces'
import { Spinner } from '../../foundation/components/Spinner'
import { WorkspaceIcon } from '../../foundation/components/WorkspaceIcon'
import { Select } from '../../foundation/controls/select/Select'
import { nameShortcut } from '../../foundation/nameShortcut'
import type { SpaceOption } from '../../model/spaces'
import { CreateWorkspaceDialog, type WorkspaceDraft } from './CreateWorkspaceDialog'
import { WorkspaceScopePicker } from './WorkspaceScopePicker'

export interface WorkspaceSwitcherProps {
  workspaces: readonly WorkspaceListItem[]
  activeWorkspace: WorkspaceSummary
  activeTheme: ThemeId
  /** A switch, create, import or delete is under way. */
  switching?: boolean
  onSelectWorkspace: (workspaceId: string) => void
  /** Never fails: whoever does it tells about a failure. */
  onCreateWorkspace: (name: string, icon: string | undefined, theme: ThemeId) => Promise<void>
  onManageWorkspace?: (workspaceId: string) => void
  jiraConnected?: boolean
  jiraSpaceOptions?: readonly SpaceOption[]
  /**
   * May name a space that isn't among the options; the menu then shows a general word in place of
   * its label.
   */
  activeJiraSpaceId?: string
  onSelectJiraSpace?: (spaceId: string) => void
  confluenceSpaceOptions?: readonly SpaceOption[]
  activeConfluenceSpaceId?: string
  onSelectConfluenceSpace?: (spaceId: string) => void
}

/** Which workspace is shown, and of it which Jira and docs space. */
export function WorkspaceSwitcher({
  workspaces,
  activeWorkspace,
  activeTheme,
  switching = false,
  onSelectWorkspace,
  onCreateWorkspace,
  onManageWorkspace,
  jiraConnected = false,
  jiraSpaceOptions = [],
  activeJiraSpaceId,
  onSelectJiraSpace,
  confluenceSpaceOptions = [],
  activeConfluenceSpaceId,
  onSelectConfluenceSpace,
}: WorkspaceSwitcherProps) {
  // Covers the creation started here, apart from the switching the owner reports. Either one
  // disables the menu.
  const [creating, setCreating] = useState(false)
  const [createOpen, setCreateOpen] = useState(false)
  const [draft, setDraft] = useState<WorkspaceDraft>({ name: '', theme: activeTheme })
  // Keeps just the key, so an open picker shows the options and value of the latest props. Using
  // scopes before its declaration is fine here because it appears only in a type.
  const [openScope, setOpenScope] = useState<keyof typeof scopes>()

  // Built anew on each drawing from the current props. A further kind of space needs an entry here
  // and a scopeAction line in the footer.
  const scopes = {
    jira: {
      title: 'Jira space',
      choose: 'Select Jira space',
      placeholder: 'Select a Jira space',
      icon: <FolderKanban />,
      options: jiraSpaceOptions,
      value: activeJiraSpaceId,
      onSelect: onSelectJiraSpace,
    },
    docs: {
      title: 'Docs space',
      choose: 'Select docs space',
      placeholder: 'Select a docs space',
      icon: <FileText />,
      options: confluenceSpaceOptions,
      value: activeConfluenceSpaceId,
      onSelect: onSelectConfluenceSpace,
    },
  }
  const scopeAction = (id: keyof typeof scopes) => {
    const { title, choose, icon, options, value, onSelect } = scopes[id]
    // With the value "1" and the option "PAY · Payments" the action reads "Jira space: PAY ·
    // Payments". A value without an option gives "Jira space: Selected".
    const chosen = options.find(option => option.value === value)?.label ?? 'Selected'
    return {
      label: value ? `${title}: ${chosen}` : choose,
      icon,
      // The docs come with the Jira connection.
      disabled: !jiraConnected || options.length === 0 || !onSelect,
      // Opens the picker only; the space itself changes when something is chosen there.
      onSelect: () => setOpenScope(id),
    }
  }
  // Undefined while no picker is open. The picker is also left out when the scope has no onSelect.
  const scope = openScope && scopes[openScope]

  // The dialog stays open and busy until the promise settles. As onCreateWorkspace doesn't reject,
  // the dialog then closes and the draft is emptied even if the creation failed. Should it reject
  // after all, both are kept and only the busy state ends.
  const create = async () => {
    setCreating(true)
    try {
      await onCreateWorkspace(draft.name.trim(), draft.icon, draft.theme)
      setCreateOpen(false)
      setDraft({ name: '', theme: activeTheme })
    } finally {
      // In a finally block, since otherwise a rejection would leave the menu disabled for good.
      setCreating(false)
    }
  }

  return (
    <section className="workspace-switcher" aria-label="Workspace">
      <p className="qm-field__label">Workspace</p>
      <div className="workspace-switcher__choice">
        <Select
          ariaLabel="Workspace"
          value={activeWorkspace.id}
          displayLabel={activeWorkspace.name}
          options={workspaces.map(({ id, name, icon }) => ({ value: id, label: name, iconId: icon }))}
          leadingIcon={<WorkspaceIcon icon={activeWorkspace.icon} />}
          disabled={switching || creating}
          minMenuWidth={280}
          onChange={onSelectWorkspace}
          optionAction={
            onManageWorkspace && {
              icon: <Settings size={14} />,
              // Names the workspace, so that the settings buttons, which show the same icon, can
              // be told apart by a screen reader.
              getLabel: ({ label }) => `Manage ${label}`,
              onAction: onManageWorkspace,
              closesMenu: true,
            }
          }
          footerActions={[
            scopeAction('jira'),
            scopeAction('docs'),
            {
              label: 'New workspace',
              icon: <Plus />,
              onSelect() {
                // The typed name and icon survive a cancelled dialog, but the theme is taken
                // afresh, as the active one may have changed since the draft was made.
                setDraft({ ...draft, theme: activeTheme })
                setCreateOpen(true)
              },
            },
          ]}
        />
        {switching && <Spinner />}
      </div>
      <p className="workspace-switcher__hint">{nameShortcut('W', { shift: true })} cycles workspaces</p>

      {createOpen && (
        <CreateWorkspaceDialog
          draft={draft}
          creating={creating}
          onChange={change => setDraft({ ...draft, ...change })}
          onClose={() => setCreateOpen(false)}
          onCreate={create}
        />
      )}
      {scope?.onSelect && (
        <WorkspaceScopePicker
          title={scope.title}
          label={scope.title}
          value={scope.value}
          options={scope.options}
          placeholder={jiraConnected ? scope.placeholder : 'Connect Jira'}
          onClose={() => setOpenScope(undefined)}
          onSelect={spaceId => {
            // The optional call is there for the compiler, which doesn't carry the check around
            // the picker into this callback.
            scope.onSelect?.(spaceId)
            setOpenScope(undefined)
          }}
        />
      )}
    </section>
  )
}
