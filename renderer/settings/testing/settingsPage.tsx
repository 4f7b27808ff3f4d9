/*
 * Sets the stage for tests of the settings: a fresh page, a false bridge and a full set of quiet
 * props. A test file calls freshPage once, and each test then calls answerWith before show, so
 * that the bridge is there when the components first use it.
 */
import '../../foundation/look/index.css'
import type { ComponentProps, ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach } from 'vitest'
import { page } from 'vitest/browser'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { SettingsModal } from '../SettingsModal'

/**
 * Shared by the hooks and show, and replaced before each test. Calling show outside a test would
 * find no root or an old one.
 */
let root: Root

/** Draws into a page of its own for each test, as large as the least window. */
export function freshPage() {
  beforeEach(async () => {
    await page.viewport(1120, 720)
    root = createRoot(document.body.appendChild(document.createElement('main')))
  })
  afterEach(() => {
    // Unmounting comes first, so that effects are cleaned up while their elements are still in the
    // document.
    root.unmount()
    document.body.replaceChildren()
  })
}

/**
 * Draws at once, so the content is in the document when this returns.
 */
export const show = (content: ReactNode) => flushSync(() => root.render(content))
/**
 * The name has to match in full. Otherwise a part of a longer name would do as well.
 */
export const button = (name: string) => page.getByRole('button', { name, exact: true })

/**
 * Has to be configurable: without that, the second test to set a bridge would throw. Calls that a
 * test doesn't provide are simply absent from the bridge.
 */
export function answerWith(bridge: Partial<QuartzMillBridge>) {
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: bridge })
}

const nothing = () => {}
/**
 * For callbacks whose promise is awaited, where nothing would return undefined instead.
 */
const done = async () => {}

/** The settings of a workspace called Northgate, where nothing is connected. */
export const quietSettings: ComponentProps<typeof SettingsModal> = {
  activeTab: 'workspace',
  onSelectTab: nothing,
  onClose: nothing,
  onConnectionWizardBack: nothing,
  onConnectionWizardConnected: nothing,
  activeWorkspace: { id: 'northgate', name: 'Northgate', slug: 'northgate' },
  workspaces: [],
  workspaceTheme: 'void',
  appIcon: 'charcoal',
  onWorkspaceThemeChange: nothing,
  onWorkspaceIconChange: nothing,
  onAppIconChange: nothing,
  onRenameWorkspace: done,
  onExportWorkspace: done,
  onImportWorkspace: async () => {},
  onDeleteWorkspace: done,
  connections: [],
  signedInToCloud: false,
  onSignIn: nothing,
  onConnectJira: nothing,
  onConnectGitLab: nothing,
  onConnectOpenRouter: nothing,
  onDisconnectJira: done,
  onDisconnectGitLab: done,
  onDisconnectOpenRouter: done,
  jiraAutoSyncIntervalSeconds: 0,
  gitlabAutoSyncIntervalSeconds: 0,
  confluenceAutoSyncIntervalSeconds: 0,
  onJiraAutoSyncChange: done,
  onGitLabAutoSyncChange: done,
  onConfluenceAutoSyncChange: done,
  syncNowRunning: false,
  // Undefined tells that the sync went well.
  onSyncNow: async () => undefined,
  jiraConnected: false,
  gitlabConnected: false,
  account: null,
  projects: [],
  projectState: 'idle',
  onRefreshProjects: async () => {},
  onToggleProject: done,
  docs: [],
  rankedLinkedDocs: [],
  docState: 'idle',
  onRefreshDocs: nothing,
  onSelectDoc: nothing,
}
