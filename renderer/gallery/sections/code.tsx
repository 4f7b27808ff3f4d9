/*
 * Shows the development view with its repositories and the diff of an inspected commit. The first
 * row of buttons picks a mirror state from works, the second replaces the list of projects.
 * Choosing a commit stores its inspection, which swaps the hint in the inspector for the diff
 * panel. Repository calls are answered by repositoryBridge, installed when the module loads.
 */
import { useState } from 'react'
import type { CommitInspection } from '../../development/commits/useCommitInspection'
import { DevelopmentView } from '../../development/DevelopmentView'
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import type { MirrorWork } from '../../development/repositories/mirrorBatch'
import { Button } from '../../foundation/components/Button'
import { repositoryBridge, sampleProjects } from '../sampleRepositories'
import { sampleTickets } from '../sampleWork'
import { useShownTheme } from '../useShownTheme'

export const title = 'Code'
export const order = 209

Object.assign(window, { quartzMill: { ...window.quartzMill, ...repositoryBridge } })

/**
 * The const assertion keeps 'clone' and 'running' as literals, but it also makes errors a readonly
 * list. That is why the entries below that spread this batch give it an errors array of their own.
 * The counts fit together: two completed are one success and one failure.
 */
const batch = {
  action: 'clone',
  phase: 'running',
  completed: 2,
  total: 7,
  currentProject: 'northgate/payments/merchant-portal',
  succeeded: 1,
  failed: 1,
  commitsIngested: 1840,
  errors: [],
} as const
/**
 * The keys are both the button texts and the values of the work state. 'Idle' has to stay, because
 * the state starts with it and both dismiss handlers return to it; the record's string keys mean
 * the compiler would not notice a missing one.
 */
const works: Record<string, MirrorWork> = {
  Idle: { working: false },
  'A batch': {
    working: true,
    projectId: 'northgate/payments/merchant-portal',
    batch: { ...batch, errors: [] },
  },
  'A batch that ended': {
    working: false,
    batch: {
      ...batch,
      phase: 'complete',
      errors: ['northgate/web/site: remote: HTTP Basic: Access denied.\nfatal: Authentication failed'],
    },
  },
  'A failure': {
    working: false,
    message: { kind: 'error', text: 'remote: HTTP Basic: Access denied.\nfatal: Authentication failed' },
  },
}

/**
 * JavaScript lists integer-like keys first, so the '500' button comes before the other two
 * although it is written last. Its projects repeat the samples under their own ids and paths:
 * index 13 becomes 'northgate/team-1/service-13'.
 */
const lists = {
  'Seven repositories': sampleProjects,
  None: [],
  '500': Array.from({ length: 500 }, (_, index) => ({
    ...sampleProjects[index % sampleProjects.length]!,
    id: String(index),
    pathWithNamespace: `northgate/team-${index % 12}/service-${index}`,
  })),
}

export function Section() {
  const [work, setWork] = useState('Idle')
  // Changing the selection writes copies of the projects into this state. The arrays in lists are
  // left alone, so pressing a list button brings back the original selection.
  const [projects, setProjects] = useState(sampleProjects)
  // Undefined until a commit is chosen. It is not reset when another list of projects is picked,
  // so the diff stays open.
  const [inspected, setInspected] = useState<CommitInspection>()
  const themeId = useShownTheme()
  const nothing = () => {}
  return (
    <>
      <div className="gallery__line">
        {Object.keys(works).map(name => (
          <Button key={name} small aria-pressed={work === name} onClick={() => setWork(name)}>
            {name}
          </Button>
        ))}
      </div>
      <div className="gallery__line">
        {Object.entries(lists).map(([name, list]) => (
          <Button key={name} small onClick={() => setProjects(list)}>
            {name}
          </Button>
        ))}
      </div>
      <div className="gallery__view">
        <DevelopmentView
          gitlabConnected
          jiraConnected
          projects={projects}
          syncState="idle"
          syncMessage="Synced 240 commits across 5 projects; 31 Jira links."
          mirrorWork={works[work]!}
          inspectorPanel={
            inspected ? (
              <CommitDiffPanel
                {...inspected}
                files={inspected.diff}
                repoLabel={inspected.commit.projectId}
                linkedTickets={sampleTickets().slice(0, 2)}
                themeId={themeId}
                onAskAgent={nothing}
                onOpenTicket={nothing}
              />
            ) : (
              <p className="panel__head development-head development-unchosen muted">
                Select a commit to view its diff.
              </p>
            )
          }
          onCommitInspect={setInspected}
          onSync={nothing}
          onRefreshProjects={nothing}
          onSetSelectedProjects={async ids =>
            setProjects(projects.map(project => ({ ...project, selected: ids.includes(project.id) })))
          }
          onMirror={nothing}
          onMirrorBatch={nothing}
          onDismissMirrorMessage={() => setWork('Idle')}
          onDismissMirrorBatch={() => setWork('Idle')}
        />
      </div>
    </>
  )
}
