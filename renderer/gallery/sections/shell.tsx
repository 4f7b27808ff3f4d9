/*
 * Shows the frame parts of the app with made-up data: page headers, the workspace switcher, the
 * rail's sync status, the command palette and the first-run onboarding. Section lays out five
 * small components that share no React state, so a click in one leaves the others alone. Each
 * holds in local state what its real owner would hold, passes it down as props and updates it from
 * the callbacks. Callbacks with nothing to show are empty functions, and those that stand for slow
 * work wait on pause first.
 */
import { Plus, Sparkles } from 'lucide-react'
import { useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { ThemeId } from '../../../shared/workspaces/themes'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'
import { WorkspaceEmptyOnboarding } from '../../shell/onboarding/WorkspaceEmptyOnboarding'
import { CommandPalette } from '../../shell/palette/CommandPalette'
import { GlobalHeader, HeaderActionCluster } from '../../shell/rail/GlobalHeader'
import { RailStatus } from '../../shell/rail/RailStatus'
import { viewItems } from '../../shell/views'
import { WorkspaceSwitcher } from '../../shell/workspaces/WorkspaceSwitcher'
import { pause, sampleTickets } from '../sampleWork'

export const title = 'Shell'
export const order = 198

export function Section() {
  return (
    <>
      <Header />
      <div className="gallery__columns">
        <Rail />
        <Statuses />
      </div>
      <Palette />
      <Onboarding />
    </>
  )
}

/**
 * A single open flag serves both headers, so pressing the agent button in one flips the label and
 * the pressed state in the other too. Only the first two entries of viewItems are drawn, in their
 * order there.
 */
function Header() {
  const [open, setOpen] = useState(false)
  return (
    <div className="gallery__frame">
      {viewItems.slice(0, 2).map(({ id, icon, label, subtitle }) => (
        <GlobalHeader
          key={id}
          icon={icon}
          title={label}
          subtitle={subtitle}
          actions={
            <HeaderActionCluster>
              <IconButton icon={Plus} label="New Task" look="primary" />
              <IconButton
                icon={Sparkles}
                label={open ? 'Close AI agent' : 'Open AI agent'}
                aria-pressed={open}
                onClick={() => setOpen(!open)}
              />
            </HeaderActionCluster>
          }
        />
      ))}
    </div>
  )
}

/**
 * The map step adds the fields that are the same for each workspace and reuses the id as the slug,
 * so the rows above list only what differs. The last row has no icon, which shows the switcher
 * without one.
 */
const workspaces = [
  { id: 'northgate', name: 'Northgate Payments', icon: 'building' },
  { id: 'alder', name: 'Alder & Finch Cooperative Insurance', icon: 'leaf' },
  { id: 'home', name: 'Home lab' },
].map(workspace => ({
  ...workspace,
  slug: workspace.id,
  jiraConnected: true,
  gitlabConnected: true,
  openRouterConnected: false,
  elevenLabsConnected: false,
}))

const jiraSpaces = [
  { value: 'pay', label: 'PAY · Payments Core' },
  { value: 'risk', label: 'RISK · Fraud and Disputes' },
]

function Rail() {
  // Has to be the id of an entry in workspaces: the lookup below asserts that it finds one, and an
  // unknown id would hand undefined to the switcher.
  const [activeId, setActiveId] = useState('northgate')
  const [switching, setSwitching] = useState(false)
  const [theme, setTheme] = useState<ThemeId>('void')
  const [space, setSpace] = useState('pay')
  return (
    <div className="gallery__frame gallery__rail-sample">
      <WorkspaceSwitcher
        workspaces={workspaces}
        activeWorkspace={workspaces.find(({ id }) => id === activeId)!}
        activeTheme={theme}
        switching={switching}
        onSelectWorkspace={async id => {
          // The flag is raised before the wait and lowered after the new id is set, so the
          // switcher still shows the old workspace while switching is true.
          setSwitching(true)
          await pause()
          setActiveId(id)
          setSwitching(false)
        }}
        onCreateWorkspace={async (_name, _icon, chosen) => {
          // Creating adds no entry to the list. After the wait only the chosen theme is kept,
          // which comes back to the switcher as activeTheme.
          await pause()
          setTheme(chosen)
        }}
        onManageWorkspace={() => {}}
        jiraConnected
        jiraSpaceOptions={jiraSpaces}
        activeJiraSpaceId={space}
        onSelectJiraSpace={setSpace}
        confluenceSpaceOptions={[{ value: 'PAYDOC', label: 'PAYDOC' }]}
        activeConfluenceSpaceId="PAYDOC"
        onSelectConfluenceSpace={() => {}}
      />
    </div>
  )
}

/**
 * The keys serve as provider ids and as the permitted keys of a status override, and their order
 * here is the order of the connections in each sample.
 */
const NAMES = {
  jira: 'Jira - Ines Carvalho',
  confluence: 'Confluence',
  gitlab: 'GitLab - ines.carvalho',
  openrouter: 'OpenRouter',
  elevenlabs: 'ElevenLabs',
}

/** All services are connected, except for those whose status is given. */
function connectionsWith(statuses: Partial<Record<keyof typeof NAMES, ConnectionSummary['status']>>) {
  // Object.entries widens the keys to string, hence the cast on lookup. A provider without an
  // override falls back to 'connected'. The sync time counts back from now in hours of 3,600,000
  // ms: 90 hours for gitlab, 2 for the rest, so one connection is clearly older than the others.
  return Object.entries(NAMES).map(
    ([providerId, displayName]): ConnectionSummary => ({
      id: providerId,
      quartzmillWorkspaceId: 'northgate',
      providerId,
      displayName,
      status: statuses[providerId as keyof typeof NAMES] ?? 'connected',
      lastSyncedAt: new Date(Date.now() - (providerId === 'gitlab' ? 90 : 2) * 3_600_000).toISOString(),
    }),
  )
}

/**
 * Position matters, because Statuses picks further props by index: entry 1 gets no sync status and
 * can't sync, entries 3 and 4 have a failed sync, and entry 4 is also due its first one. Insert or
 * move an entry only together with those checks. Entries must also differ from one another, since
 * their JSON is the React key.
 */
const STATES: Parameters<typeof connectionsWith>[0][] = [
  { elevenlabs: 'disconnected' },
  { gitlab: 'disconnected', elevenlabs: 'disconnected' },
  { jira: 'connecting' },
  { gitlab: 'error', openrouter: 'connecting' },
  // Everything is connected, and the first sync has failed.
  {},
]

/**
 * Draws each state twice, expanded and collapsed, which makes ten statuses from five states. All
 * ten share one syncing flag, so starting or cancelling a sync in one changes the message in every
 * other. No timer ends the sync; it runs until it is cancelled.
 */
function Statuses() {
  const [syncing, setSyncing] = useState(false)
  const status = {
    workspaceId: 'northgate',
    freshness: 'up_to_date' as const,
    providers: [],
    recentRuns: [],
    lastSyncedAt: new Date(Date.now() - 7_200_000).toISOString(),
  }
  return (
    <>
      {STATES.map((state, index) => (
        <div key={JSON.stringify(state)} className="gallery__line gallery__rail-sample">
          {[false, true].map(collapsed => (
            <RailStatus
              key={String(collapsed)}
              collapsed={collapsed}
              connections={connectionsWith(state)}
              signedInToCloud
              syncStatus={index === 1 ? undefined : status}
              syncMessage={syncing ? 'Synced 240 of 612 tickets.' : 'Synced 612 tickets and 41 pages.'}
              syncing={syncing}
              syncFailed={index >= 3}
              firstSyncDue={index === 4}
              canSync={index !== 1}
              onOpenSettings={() => {}}
              onSyncNow={() => setSyncing(true)}
              onCancelSync={() => setSyncing(false)}
            />
          ))}
        </div>
      ))}
    </>
  )
}

/**
 * The position supplies both ids, so the first title becomes doc-0 with external id 0. Reordering
 * the titles changes their ids.
 */
const docs = ['Payout retry policy', 'Refund state machine', 'On-call handbook', 'Ledger glossary'].map(
  (name, index) => ({
    id: `doc-${index}`,
    source: { providerId: 'confluence', externalId: `${index}`, url: '' },
    title: name,
    spaceId: 'PAYDOC',
    updatedAt: '2026-03-01T08:00:00.000Z',
  }),
)
/**
 * The run functions do nothing; a choice becomes visible through the title that Palette prints
 * beside its buttons.
 */
const paletteActions = [
  {
    kind: 'action' as const,
    id: 'sync-jira',
    title: 'Sync Jira',
    subtitle: 'Sync all selected Jira spaces',
    run: () => {},
  },
  {
    kind: 'action' as const,
    id: 'refresh-docs',
    title: 'Refresh Docs',
    subtitle: 'Refresh Confluence pages',
    run: () => {},
  },
]
const allViews = viewItems.map(({ id }) => id)
/**
 * Kept outside the component so that the palette receives the same object on each render.
 */
const noDocuments = {}

/**
 * The ticket list doubles as the open flag: undefined means closed, while any array, even an empty
 * one, mounts the palette. The search ignores case and outer spaces, so " LEDGER " finds "Ledger
 * glossary", and an empty query matches every document.
 */
function Palette() {
  const [tickets, setTickets] = useState<ReturnType<typeof sampleTickets>>()
  const [chosen, setChosen] = useState<string>()
  const close = () => setTickets(undefined)
  return (
    <div className="gallery__line">
      <Button onClick={() => setTickets(sampleTickets())}>Open the command palette</Button>
      <Button onClick={() => setTickets(sampleTickets(5000))}>Over 5,000 tickets</Button>
      {chosen && <span className="muted">{chosen}</span>}
      {tickets && (
        <CommandPalette
          actions={paletteActions}
          docs={docs}
          documentsById={noDocuments}
          tickets={tickets}
          views={allViews}
          onClose={close}
          onSearchDocs={async query =>
            docs
              .filter(doc => doc.title.toLowerCase().includes(query.trim().toLowerCase()))
              .map(doc => ({ doc, match: 'title' as const }))
          }
          onSelect={result => {
            // The title lives in this component and not in the palette, so it stays on screen
            // after close has unmounted the palette.
            setChosen(result.title)
            close()
          }}
        />
      )}
    </div>
  )
}

function Onboarding() {
  const [connected, setConnected] = useState<string[]>(['gitlab'])
  // Called during render with an id, it returns the click handler for that id. Connecting the same
  // service twice would only repeat the id, which the includes checks don't notice.
  const connect = (id: string) => () => setConnected([...connected, id])
  return (
    <div className="gallery__view">
      <WorkspaceEmptyOnboarding
        workspaceName="Northgate Payments"
        jiraConnected={connected.includes('jira')}
        gitlabConnected={connected.includes('gitlab')}
        openRouterConnected={connected.includes('openrouter')}
        onConnectJira={connect('jira')}
        onConnectGitLab={connect('gitlab')}
        onConnectOpenRouter={connect('openrouter')}
      />
    </div>
  )
}
