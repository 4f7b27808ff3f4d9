/*
 * Holds the Repositories, Commits and Files tabs and decides which one is shown and with what
 * scope. A request from another screen and a choice made here both end in one state, from which
 * the tab, project, search and author are read. The shown tab puts its tools into the bar beside
 * the tabs, through a place that this view provides as context. Each change of tab is told to the
 * parent.
 */
import './development.css'
import { FileCode, FolderGit2, GitCommitHorizontal } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import type { GitLabProject } from '../../shared/gitlab/gitlabProjects'
import { QmTabs } from '../foundation/controls/QmTabs'
import { TabPanel } from '../foundation/controls/TabPanel'
import { GitLabCommitsView } from './commits/GitLabCommitsView'
import type { CommitInspection } from './commits/useCommitInspection'
import { ToolsPlace } from './DevelopmentTools'
import { GitLabCodeView } from './files/GitLabCodeView'
import { GitLabView, type GitLabViewProps } from './repositories/GitLabView'

export type CodeTab = 'repositories' | 'commits' | 'files'

/** What another screen wants to see here. */
export interface CodeOpenRequest {
  tab: CodeTab
  projectId?: string
  search?: string
  author?: string
  /** The GitLab user who goes by the author's name. */
  authorUserId?: string
  /** Tells the request from the one before, even when both ask for the same. */
  nonce: number
}

/**
 * The two browse handlers are left out because this view supplies them itself: they switch its own
 * tab.
 */
export interface DevelopmentViewProps extends Omit<GitLabViewProps, 'onBrowseCommits' | 'onBrowseCode'> {
  jiraConnected: boolean
  initialRequest?: CodeOpenRequest
  inspectorPanel: ReactNode
  onCommitInspect: (inspection: CommitInspection) => void
  onActiveTabChange?: (tab: CodeTab) => void
}

/**
 * Used when no other screen has asked for anything, so the view opens on the repositories.
 */
const noRequest: CodeOpenRequest = { tab: 'repositories', nonce: 0 }

const TABS = [
  { id: 'repositories', label: 'Repositories', icon: FolderGit2 },
  { id: 'commits', label: 'Commits', icon: GitCommitHorizontal },
  { id: 'files', label: 'Files', icon: FileCode },
] as const

export function DevelopmentView({
  jiraConnected,
  initialRequest: request,
  inspectorPanel,
  onCommitInspect,
  onActiveTabChange,
  ...repositories
}: DevelopmentViewProps) {
  // What the last request of another screen asked for, until somebody chooses something else here.
  const [shown, setShown] = useState({ asked: request, ...(request ?? noRequest) })
  // Requests are compared as objects, so a new object counts even with equal fields, while drawing
  // again with the same one keeps what was chosen here. Setting the state while drawing avoids
  // showing the old tab first, and storing the request in asked ends the repetition. A request
  // that becomes undefined changes nothing.
  if (request && request !== shown.asked) setShown({ asked: request, ...request })
  const { tab, projectId, search, author, authorUserId, nonce } = shown
  /** What was searched for stays, so that one can come back to it. */
  const openTab = (next: CodeTab) => setShown({ ...shown, tab: next, projectId: undefined })
  // Search and author are dropped, while the nonce stays. With nonce 2 and project 'web' the key
  // of the commits view becomes '2:::web', which differs from that of any other project.
  const openProject = (next: CodeTab, project: GitLabProject) =>
    setShown({ asked: request, tab: next, projectId: project.id, nonce })

  // As an effect event it calls the newest callback without being a dependency. The parent is told
  // on the first drawing and when the tab changes, not when it passes another function.
  const tellTab = useEffectEvent((current: CodeTab) => onActiveTabChange?.(current))
  useEffect(() => tellTab(tab), [tab])

  // State and not a ref, because the tools can move into the bar only after another drawing. Until
  // the element is there the context holds null and the tools draw nothing.
  const [toolsPlace, setToolsPlace] = useState<HTMLElement | null>(null)
  const { gitlabConnected, projects } = repositories
  return (
    <ToolsPlace value={toolsPlace}>
      <div className="development">
        <div className="bar development-bar">
          <QmTabs ariaLabel="Code view" tabs={TABS} activeId={tab} onSelect={openTab} />
          <div ref={setToolsPlace} className="bar__tools development-tools" />
        </div>
        <TabPanel tabKey={tab} className="development-tab">
          {tab === 'repositories' && (
            <GitLabView
              {...repositories}
              onBrowseCommits={project => openProject('commits', project)}
              onBrowseCode={project => openProject('files', project)}
            />
          )}
          {tab === 'commits' && (
            <GitLabCommitsView
              // Each request and each other project starts the view afresh.
              key={[nonce, search, author, projectId].join(':')}
              gitlabConnected={gitlabConnected}
              jiraConnected={jiraConnected}
              projects={projects}
              scopedProjectId={projectId}
              initialAuthor={author}
              initialAuthorUserId={authorUserId}
              initialSearch={search}
              inspectorPanel={inspectorPanel}
              onCommitInspect={onCommitInspect}
            />
          )}
          {tab === 'files' && (
            <GitLabCodeView
              gitlabConnected={gitlabConnected}
              projects={projects}
              scopedProjectId={projectId}
            />
          )}
        </TabPanel>
      </div>
    </ToolsPlace>
  )
}
