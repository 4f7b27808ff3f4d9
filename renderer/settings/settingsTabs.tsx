/*
 * Describes the tabs of the settings as data, along with the type of everything they draw on. The
 * sections pick an entry by its id and call its `subtitle` and `content` with the same `inputs`
 * object, from which each entry hands its panel what it needs. The entries hold no state of their
 * own, so the list can be a constant shared by every render.
 */
import { Boxes, CircleUserRound, Link, type LucideIcon, Palette, Plug, RefreshCw } from 'lucide-react'
import type { ReactNode } from 'react'
import type { AppIconId } from '../../shared/workspaces/preferences'
import type { ThemeId } from '../../shared/workspaces/themes'
import { SettingsAppearancePanel } from './appearance/SettingsAppearancePanel'
import {
  SettingsConnectionsPanel,
  type SettingsConnectionsPanelProps,
} from './connections/SettingsConnectionsPanel'
import { SettingsSyncPanel, type SettingsSyncPanelProps } from './sync/SettingsSyncPanel'
import { GitLabUserLinkPanel } from './userLink/GitLabUserLinkPanel'
import { SettingsWorkspacePanel, type SettingsWorkspacePanelProps } from './workspace/SettingsWorkspacePanel'

/**
 * A new id also needs an entry in `SETTINGS_TABS`. The type of that array doesn't enforce it, and
 * the sections show the first tab for an id that they can't find.
 */
export type SettingsTab = 'account' | 'appearance' | 'workspace' | 'connections' | 'sync' | 'user-link'

/** All that the tabs show and do. */
export interface SettingsTabInputs
  extends SettingsWorkspacePanelProps,
    Omit<SettingsConnectionsPanelProps, 'workspaceId'>,
    Omit<SettingsSyncPanelProps, 'workspaceId'> {
  gitlabConnected: boolean
  /** What the tab of the cloud account shows. */
  account: ReactNode
  workspaceTheme: ThemeId
  appIcon: AppIconId
  onWorkspaceThemeChange: (theme: ThemeId) => void
  onWorkspaceIconChange: (icon?: string) => void
  onAppIconChange: (appIcon: AppIconId) => void
}

interface TabEntry {
  id: SettingsTab
  label: string
  icon: LucideIcon
  /** The tab's title. When absent, the workspace's name is the title. */
  heading?: string
  /**
   * The name is passed as a node rather than as text, so the caller decides how it looks; the
   * sections pass it in bold. A subtitle that uses it therefore builds a fragment instead of a
   * string.
   */
  subtitle: (workspaceName: ReactNode, inputs: SettingsTabInputs) => ReactNode
  /**
   * This is called as a plain function while the sections render, not mounted as a component. A
   * hook used directly in it would belong to the sections and break React's order of hooks when
   * the tab changes, so state has to live in the panel that is returned.
   */
  content: (inputs: SettingsTabInputs) => ReactNode
}

/** The tabs of the settings, in the order in which they are listed. */
export const SETTINGS_TABS: TabEntry[] = [
  {
    id: 'account',
    label: 'Account',
    icon: CircleUserRound,
    heading: 'QuartzMill Cloud',
    subtitle: (_, { signedInToCloud }) =>
      signedInToCloud
        ? 'The same workspaces and teams on all your computers. Matched people come along with cloud connections.'
        : 'Approve this desktop in your browser and manage its cloud session.',
    // The caller builds this tab's body and passes it in ready to show, so no panel is chosen
    // here.
    content: ({ account }) => account,
  },
  {
    id: 'appearance',
    label: 'Appearance',
    icon: Palette,
    // This entry has no `heading`, so the workspace's name becomes the title.
    subtitle: () => 'Icon and theme for this workspace. Changes apply immediately.',
    content: inputs => (
      <SettingsAppearancePanel
        activeWorkspace={inputs.activeWorkspace}
        workspaceTheme={inputs.workspaceTheme}
        appIcon={inputs.appIcon}
        onIconChange={inputs.onWorkspaceIconChange}
        onThemeChange={inputs.onWorkspaceThemeChange}
        onAppIconChange={inputs.onAppIconChange}
      />
    ),
  },
  {
    id: 'workspace',
    label: 'Workspace',
    icon: Boxes,
    subtitle: () => 'Rename, backup, or remove this workspace.',
    // No key is set here, unlike in the tabs below. The modal already keys the sections by the
    // workspace's id, so another workspace mounts this panel anew too.
    content: inputs => <SettingsWorkspacePanel {...inputs} />,
  },
  {
    id: 'connections',
    label: 'Connections',
    icon: Plug,
    heading: 'Provider access',
    subtitle: (name, { signedInToCloud }) =>
      signedInToCloud ? (
        <>
          Manage Jira and GitLab access in QuartzMill Cloud. Local tokens for {name} remain available only
          during migration.
        </>
      ) : (
        <>The services that {name} is synced with.</>
      ),
    content: inputs => {
      // `workspaceId` is omitted from the connection props within the inputs and taken from the
      // active workspace here, which keeps the two from disagreeing. The same id is the key, so
      // the panel's state, such as the highlighted row, starts over with another workspace.
      const { id } = inputs.activeWorkspace
      return <SettingsConnectionsPanel key={id} workspaceId={id} {...inputs} />
    },
  },
  {
    id: 'sync',
    label: 'Sync',
    icon: RefreshCw,
    heading: 'Jira & Confluence',
    subtitle: name => <>Choose which Jira spaces to sync and browse linked Confluence pages for {name}.</>,
    content: inputs => {
      const { id } = inputs.activeWorkspace
      return <SettingsSyncPanel key={id} workspaceId={id} {...inputs} />
    },
  },
  {
    id: 'user-link',
    label: 'User link',
    icon: Link,
    heading: 'Jira ↔ GitLab users',
    subtitle: name => <>Map users within {name} so commits and tickets stay aligned.</>,
    // The workspace's id is given only as the key, which React doesn't pass on as a prop. The
    // panel can't read it, but it is mounted anew when the id changes.
    content: ({ activeWorkspace, gitlabConnected, jiraConnected }) => (
      <GitLabUserLinkPanel
        key={activeWorkspace.id}
        gitlabConnected={gitlabConnected}
        jiraConnected={jiraConnected}
      />
    ),
  },
]
