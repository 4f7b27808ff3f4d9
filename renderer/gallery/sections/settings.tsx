import { useMemo, useState } from 'react'
import type { ConfluenceDocument } from '../../../shared/confluence/confluence'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { SyncFreshness, SyncRun, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import type { AppIconId } from '../../../shared/workspaces/preferences'
import type { ThemeId } from '../../../shared/workspaces/themes'
import { Button } from '../../foundation/components/Button'
import { SettingsModal } from '../../settings/SettingsModal'
import { SETTINGS_TABS, type SettingsTab } from '../../settings/settingsTabs'
import { ProviderConnectionWizard } from '../../settings/wizards/ProviderConnectionWizard'
import { SpeechTrials } from '../../standups/trials/SpeechTrials'
import { SampleAccount } from '../SampleAccount'
import { pause } from '../sampleWork'

export const title = 'Settings'
export const order = 210

/**
 * Relative to the moment of the call. The samples below call it at load, so their times are fixed
 * then and grow older while the gallery stays open.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

/**
 * The provider id is also the connection id, and the fields go last so they override the defaults.
 * An explicit undefined counts as an override as well.
 */
const connectionOf = (providerId: string, fields: Partial<ConnectionSummary> = {}): ConnectionSummary => ({
  id: providerId,
  quartzmillWorkspaceId: 'northgate',
  providerId,
  displayName: 'Northgate Payments',
  atlassianSiteId: 'northgate.atlassian.net',
  status: 'connected',
  ...fields,
})
/**
 * Still has the status 'connected' from the defaults although accessLost is set, which is the case
 * of a connection that exists but no longer works.
 */
const gitlab = connectionOf('gitlab', {
  displayName: 'ines.carvalho',
  atlassianSiteId: '4417203',
  accessLost: true,
})

const speech = ['elevenlabs', 'deepgram'].map(id => connectionOf(id))

/**
 * Defaults to an up to date provider; the literal assertions keep scopeType and freshness from
 * widening to string, which the WorkspaceSyncStatus type would refuse.
 */
const freshness = (providerId: SyncFreshness['providerId'], fields: Partial<SyncFreshness>) => ({
  id: providerId,
  workspaceId: 'northgate',
  providerId,
  scopeType: 'provider' as const,
  scopeKey: providerId,
  freshness: 'up_to_date' as const,
  pendingSummary: {},
  updatedAt: minutesAgo(4),
  ...fields,
})
/**
 * One provider that needs attention sits among two that are up to date, and the workspace as a
 * whole is marked needs_attention.
 */
const status: WorkspaceSyncStatus = {
  workspaceId: 'northgate',
  freshness: 'needs_attention',
  lastCheckedAt: minutesAgo(4),
  lastSyncedAt: minutesAgo(19),
  recentRuns: [],
  providers: [
    freshness('confluence', {}),
    freshness('gitlab', {
      freshness: 'needs_attention',
      errorMessage:
        'Sync appears stuck. Last status update was 3/10/2027, 9:12:40 AM. Try Sync now to restart this provider.',
    }),
    freshness('jira', {}),
  ],
}
/**
 * Status, trigger and times follow from the index. Index 0 started 5 minutes ago and finished 4
 * minutes ago; index 1 started 20 minutes ago, is running and so has no finishedAt; index 4 ran
 * from 65 to 64 minutes ago, was started manually and ended partial. The index is the id too,
 * because provider names repeat.
 */
const runs = (['jira', 'gitlab', 'confluence', 'jira', 'gitlab'] as const).map(
  (providerId, index): SyncRun => ({
    id: `${index}`,
    workspaceId: 'northgate',
    providerId,
    scopeType: 'provider',
    scopeKey: providerId,
    trigger: index < 3 ? 'background' : 'manual',
    status: index === 1 ? 'running' : index === 4 ? 'partial' : 'success',
    startedAt: minutesAgo(5 + index * 15),
    finishedAt: index === 1 ? undefined : minutesAgo(4 + index * 15),
    summary: {},
  }),
)

const bridge: Partial<QuartzMillBridge> = {
  getSyncStatus: async () => status,
  listSyncRuns: async () => runs,
  onSyncStatusChanged: () => () => {},
  async connectJira({ site }) {
    await pause()
    // A site without a dot is refused, after the pause, which gives a way to see the failure:
    // 'northgate' rejects, 'northgate.atlassian.net' resolves with a connection.
    if (!site.includes('.')) throw new Error('Jira rejected those credentials.')
    return connectionOf('jira')
  },
  async connectGitLab() {
    await pause()
    return gitlab
  },
}
// The earlier contents are spread first and survive, apart from the calls that bridge defines.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...bridge } })

/**
 * Entries without a score get 0 through the destructuring default. Updates lie 3000 minutes apart,
 * which is 50 hours, so index 2 was last changed 100 hours before load. The list is written with
 * scored and unscored entries mixed, and is not sorted here.
 */
const docs = [
  { title: 'Refund state machine', spaceId: 'PAY', score: 3 },
  { title: 'Runbook: settlement batch did not close', spaceId: 'OPS' },
  {
    title: 'How a chargeback travels from the card network to the merchant, and who is told when',
    spaceId: 'PAY',
    score: 2,
  },
  { title: 'Key rotation, April', spaceId: 'OPS' },
  { title: 'Fee table 2027', spaceId: 'FIN' },
  { title: 'Glossary', spaceId: 'PAY' },
  { title: 'On call: first hour', spaceId: 'OPS' },
  { title: 'Ledger export format', spaceId: 'FIN' },
].map(({ title, spaceId, score = 0 }, index) => ({
  doc: {
    id: `${index}`,
    source: { providerId: 'confluence', externalId: `${index}`, url: 'https://northgate.example' },
    title,
    spaceId,
    updatedAt: minutesAgo(index * 3000),
  },
  score,
}))
/**
 * Returns undefined when no page is selected or the id is unknown, since the lookup then finds
 * nothing and the final && passes that on. Every page found gets the same body.
 */
const documentOf = (id: string | undefined): ConfluenceDocument | undefined => {
  const doc = docs.find(entry => entry.doc.id === id)?.doc
  const body = `A refund is **requested**, **sent** and **settled**, in this order.\n\n## When it fails\n\n- The ledger answers 409: it has the refund already.\n- The ledger is silent: ask for the refund before sending it again.\n\nNobody is paid twice.`
  return doc && { ...doc, version: 1, body: { format: 'markdown', body } }
}

const PROJECTS = ['Payments Core', 'Merchant Portal', 'Fraud Scoring', 'Ledger', 'Support Tooling']

export function Section() {
  // One value for both the modal and the standalone wizards, so they can't be open at the same
  // time; undefined means nothing is open.
  const [open, setOpen] = useState<'settings' | 'jira' | 'gitlab' | 'openrouter'>()
  const [activeTab, setActiveTab] = useState<SettingsTab>('appearance')
  // The provider whose wizard is shown inside the settings modal, apart from the standalone
  // wizards that open controls.
  const [inline, setInline] = useState<string>()
  const [theme, setTheme] = useState<ThemeId>('void')
  const [icon, setIcon] = useState<string | undefined>('building')
  const [appIcon, setAppIcon] = useState<AppIconId>('charcoal')
  const [name, setName] = useState('Northgate Payments')
  const [jiraOn, setJiraOn] = useState(false)
  const [intervals, setIntervals] = useState({ jira: 300, gitlab: 900, confluence: 0 })
  const [ticked, setTicked] = useState(['Payments Core', 'Ledger'])
  const [selectedDocId, selectDoc] = useState<string>()
  const [syncing, setSyncing] = useState(false)
  const close = () => setOpen(undefined)

  const workspace = { id: 'northgate', name, slug: 'northgate-payments', icon }
  // The workspace with its connection flags, as the modal's list expects it. The list holds it
  // twice, the second time under the id 'default', so a rename or a new icon appears on both.
  const listed = {
    ...workspace,
    jiraConnected: jiraOn,
    gitlabConnected: true,
    openRouterConnected: false,
    elevenLabsConnected: false,
  }
  // Rebuilt only when jiraOn changes. Confluence follows Jira, because both take their status and
  // account from the same flag; GitLab is the same object each time.
  const connections = useMemo(() => {
    // Shadows the sync status of the same name at module level within this callback.
    const status = jiraOn ? 'connected' : 'disconnected'
    // The undefined site id is needed: leaving the key out would let the default site from
    // connectionOf show on a disconnected account.
    const account = jiraOn ? {} : { displayName: 'Jira', atlassianSiteId: undefined }
    return [
      connectionOf('jira', { ...account, status }),
      connectionOf('confluence', { ...account, status, displayName: 'Confluence' }),
      gitlab,
    ]
  }, [jiraOn])
  // Takes the provider first and returns the handler for it, so change('jira')(600) sets jira to
  // 600 and leaves gitlab and confluence alone. The updater form works from the latest state, so
  // quick changes to two providers don't overwrite each other.
  const change = (provider: keyof typeof intervals) => async (seconds: number) =>
    setIntervals(now => ({ ...now, [provider]: seconds }))

  return (
    <>
      <div className="gallery__line">
        {SETTINGS_TABS.map(({ id, label }) => (
          <Button
            key={id}
            onClick={() => {
              // Both updates are batched into one render, so the modal opens directly on the
              // chosen tab.
              setActiveTab(id)
              setOpen('settings')
            }}
          >
            {label}
          </Button>
        ))}
      </div>
      <div className="gallery__line">
        {(['jira', 'gitlab', 'openrouter'] as const).map(id => (
          <Button key={id} onClick={() => setOpen(id)}>
            Connect {id}
          </Button>
        ))}
      </div>
      {open === 'settings' && (
        <SettingsModal
          activeTab={activeTab}
          gitlabConnected
          account={<SampleAccount />}
          onSelectTab={setActiveTab}
          onClose={() => {
            // Cleared along with closing; otherwise the next opening would start inside the wizard
            // that was left.
            setInline(undefined)
            close()
          }}
          activeWorkspace={workspace}
          workspaces={[listed, { ...listed, id: 'default' }]}
          connectionWizardProvider={inline}
          onConnectionWizardBack={() => setInline(undefined)}
          onConnectionWizardConnected={() => setJiraOn(true)}
          workspaceTheme={theme}
          appIcon={appIcon}
          onWorkspaceThemeChange={setTheme}
          onWorkspaceIconChange={setIcon}
          onAppIconChange={setAppIcon}
          onRenameWorkspace={async (_, newName) => {
            // The old name stays visible during the pause. The new one then reaches the modal, the
            // workspace list and the standalone wizard, which all read the same state.
            await pause()
            setName(newName)
          }}
          onExportWorkspace={async () => {
            await pause()
            // Export always fails, with the raw wording of a full disk, which makes for a long
            // message with a path in it.
            throw new Error("ENOSPC: no space left on device, write '/home/ines/northgate.json'")
          }}
          onImportWorkspace={async () => {}}
          onDeleteWorkspace={async () => close()}
          connections={connections}
          signedInToCloud={false}
          focusProviderId={activeTab === 'connections' ? 'jira' : undefined}
          onSignIn={() => setActiveTab('account')}
          onConnectJira={() => setInline('jira')}
          onConnectGitLab={() => setInline('gitlab')}
          onConnectOpenRouter={() => setInline('openrouter')}
          onDisconnectJira={async () => {
            await pause()
            // Set after the pause, so the connection still counts as connected while the request
            // is under way. Projects and docs then empty with it, but the ticked names are kept
            // and come back on reconnecting.
            setJiraOn(false)
          }}
          onDisconnectGitLab={async () => {
            await pause()
            // Rejects without touching any state, so GitLab remains connected in the view.
            throw new Error('database is locked')
          }}
          onDisconnectOpenRouter={async () => {}}
          renderSpeechTrials={() => <SpeechTrials connections={speech} />}
          jiraAutoSyncIntervalSeconds={intervals.jira}
          gitlabAutoSyncIntervalSeconds={intervals.gitlab}
          confluenceAutoSyncIntervalSeconds={intervals.confluence}
          onJiraAutoSyncChange={change('jira')}
          onGitLabAutoSyncChange={change('gitlab')}
          onConfluenceAutoSyncChange={change('confluence')}
          syncNowRunning={syncing}
          onSyncNow={async () => {
            // Raised before the pause and lowered after it, so syncNowRunning is true for exactly
            // that time. The handler resolves with a message instead of throwing, which is how a
            // sync that ended in trouble is reported here.
            setSyncing(true)
            await pause()
            setSyncing(false)
            return 'No route to Jira.'
          }}
          jiraConnected={jiraOn}
          projects={(jiraOn ? PROJECTS : []).map(project => ({
            id: project,
            source: { providerId: 'jira', externalId: project, url: '' },
            key: project.slice(0, 3).toUpperCase(),
            name: project,
            providerId: 'jira',
            selected: ticked.includes(project),
          }))}
          projectState="idle"
          onRefreshProjects={async () => {}}
          onToggleProject={async id =>
            setTicked(now => (now.includes(id) ? now.filter(other => other !== id) : [...now, id]))
          }
          docs={jiraOn ? docs.map(({ doc }) => doc) : []}
          rankedLinkedDocs={docs}
          selectedDocId={selectedDocId}
          selectedDocument={documentOf(selectedDocId)}
          docState="idle"
          onRefreshDocs={() => {}}
          onSelectDoc={selectDoc}
        />
      )}
      {open && open !== 'settings' && (
        <ProviderConnectionWizard
          providerId={open}
          workspaceName={name}
          signedInToCloud={false}
          onCancel={close}
          onDone={close}
          onConnected={() => {}}
        />
      )}
    </>
  )
}
