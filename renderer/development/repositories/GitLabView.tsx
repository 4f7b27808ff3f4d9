/*
 * Asks for a connection until GitLab is connected, then shows the repositories in a table with
 * search, batch and sync controls. The projects are sorted, then filtered by the query, and the
 * table gets what is left, while the batch menu works on the whole sorted list. Ticks go through
 * `useProjectTicks`; the state of syncs and mirrors belongs to the parent and comes in as props.
 * Good news appears in the header line, while failures of mirrors and ticks get banners.
 */
import './repositories.css'
import { RefreshCw } from 'lucide-react'
import { useMemo, useState } from 'react'
import { type GitLabProject, MAX_LISTED_PROJECTS } from '../../../shared/gitlab/gitlabProjects'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { News } from '../../foundation/components/News'
import { SearchInput } from '../../foundation/components/SearchInput'
import { DevelopmentTools } from '../DevelopmentTools'
import { GitLabConnectPrompt } from '../GitLabConnectPrompt'
import { ListEnd } from '../ListEnd'
import { filterProjects, sortProjects } from './chooseProjects'
import { MirrorBatchMenu } from './MirrorBatchMenu'
import { MirrorBatchProgressBanner } from './MirrorBatchProgressBanner'
import type { MirrorAction, MirrorWork } from './mirrorBatch'
import { RepositoryTable } from './RepositoryTable'
import { useProjectTicks } from './useProjectTicks'

export interface GitLabViewProps {
  gitlabConnected: boolean
  projects: readonly GitLabProject[]
  syncState: 'idle' | 'syncing' | 'error'
  syncMessage?: string
  /** `syncMessage` is of a sync that nobody asked for, so it isn't read out. */
  syncsByItself?: boolean
  /**
   * One record for the whole view: its `working` locks the batch menu and reaches each row through
   * the table.
   */
  mirrorWork: MirrorWork
  onSync: () => void
  onRefreshProjects: () => void
  onSetSelectedProjects: (projectIds: string[]) => Promise<void>
  /** Clones or pulls a single repository, from its row. */
  onMirror: (action: MirrorAction, project: GitLabProject) => void
  /** Clones or pulls several repositories, one after the other. */
  onMirrorBatch: (action: MirrorAction, projects: GitLabProject[]) => void
  /**
   * Clears the message of either kind, since the header button and the error banner both call it.
   * The batch banner is dismissed separately.
   */
  onDismissMirrorMessage: () => void
  onDismissMirrorBatch: () => void
  onBrowseCommits: (project: GitLabProject) => void
  onBrowseCode: (project: GitLabProject) => void
}

/** The repositories of the workspace: which are synced, which are mirrored here, and the way into each. */
export function GitLabView(props: GitLabViewProps) {
  // The hooks are in `Repositories`, so returning early here doesn't change their order. Losing
  // the connection unmounts that component, and the search text is gone when it comes back.
  if (!props.gitlabConnected)
    return (
      <GitLabConnectPrompt message="Connect GitLab from the left rail to sync repositories and commits." />
    )
  return <Repositories {...props} />
}

/**
 * The end of the list is judged by `projects`, not `shown`, because a search that leaves few rows
 * says nothing about whether the limit was reached. An empty table has two texts, one for no
 * projects at all and one for a search without matches.
 */
function Repositories({
  projects,
  syncState,
  syncMessage,
  syncsByItself = false,
  mirrorWork,
  onSync,
  onRefreshProjects,
  onSetSelectedProjects,
  onMirror,
  onMirrorBatch,
  onDismissMirrorMessage,
  onDismissMirrorBatch,
  onBrowseCommits,
  onBrowseCode,
}: GitLabViewProps) {
  const [query, setQuery] = useState('')
  // The table takes its ticks from `ticks.selectedIds`, but the batch menu reads `selected` from
  // the projects, so the menu changes only when `projects` does.
  const ticks = useProjectTicks(projects, onSetSelectedProjects)
  const sorted = useMemo(() => sortProjects(projects), [projects])
  // Separate from the sorting, so that typing filters again without sorting again. A blank query
  // gives back the sorted array itself.
  const shown = useMemo(() => filterProjects(sorted, query), [sorted, query])
  // `batch` and `message` don't exclude each other, so the progress banner and an error banner can
  // be shown together.
  const { batch, message, working } = mirrorWork
  const syncing = syncState === 'syncing'
  // Errors are left out here, as they have a banner that keeps their line breaks.
  const mirrorNews = message?.kind === 'info' ? message.text : undefined
  // Mirror news comes before sync news: if both are there, the sync text appears once the mirror
  // message is dismissed. `syncMessage` counts only while `idle`, so during a sync or after a
  // failed one this line doesn't show it. Without either, the explanation returns.
  const news = mirrorNews ?? (syncState === 'idle' && syncMessage)

  return (
    <section className="repositories">
      <DevelopmentTools>
        <SearchInput
          className="development-search"
          placeholder="Search repositories"
          value={query}
          onChange={setQuery}
        />
        <MirrorBatchMenu projects={sorted} disabled={working} onChoose={onMirrorBatch} />
        <Button icon={RefreshCw} disabled={syncing} onClick={() => onRefreshProjects()}>
          Refresh
        </Button>
        <Button icon={RefreshCw} busy={syncing} onClick={() => onSync()}>
          Sync
        </Button>
      </DevelopmentTools>
      <header className="panel__head development-head">
        <Heading line label="Repositories" title="Selected GitLab projects" />
        {/* News takes the place of the explanation, so that no row moves. */}
        <News isTold={syncsByItself && !mirrorNews}>
          {news && <p className="development-head__note cut">{news}</p>}
        </News>
        {!news && (
          <p className="development-head__note cut">
            Choose repos to sync, clone mirrors, then browse commits and code from the sidebar.
          </p>
        )}
        {message?.kind === 'info' && (
          <Button small look="ghost" onClick={onDismissMirrorMessage}>
            Dismiss
          </Button>
        )}
      </header>
      {batch && <MirrorBatchProgressBanner progress={batch} onDismiss={onDismissMirrorBatch} />}
      {message?.kind === 'error' && (
        <Banner tone="bad" onDismiss={onDismissMirrorMessage}>
          <span className="repositories__lines">{message.text}</span>
        </Banner>
      )}
      {ticks.tickFailure && (
        <Banner tone="bad" onDismiss={ticks.dismissTickFailure}>
          {ticks.tickFailure}
        </Banner>
      )}
      <div className="repositories__body qm-scroll">
        <RepositoryTable
          projects={shown}
          selectedIds={ticks.selectedIds}
          mirrorWork={mirrorWork}
          onSelect={ticks.saveTicks}
          onMirror={onMirror}
          onBrowseCommits={onBrowseCommits}
          onBrowseCode={onBrowseCode}
        />
        <ListEnd count={projects.length} most={MAX_LISTED_PROJECTS} what="repositories" />
        {shown.length === 0 && (
          <EmptyState>
            {projects.length === 0
              ? 'Refresh the project list after connecting GitLab.'
              : 'No repositories match your search.'}
          </EmptyState>
        )}
      </div>
    </section>
  )
}
