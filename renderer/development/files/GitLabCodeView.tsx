/*
 * Lets the user pick a repository and a ref, and shows a folder beside a file preview. The picked
 * project goes into `useRepositoryFiles`, and its one result feeds the ref field, the list and the
 * preview, so they share the same state. Picking a ref reads no folder by itself: that takes the
 * `Load tree` button or a click on a folder. Until the first entries arrive, a start pane takes
 * the place of both panes.
 */
import './files.css'
import { FolderTree } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { DevelopmentTools } from '../DevelopmentTools'
import { GitLabConnectPrompt } from '../GitLabConnectPrompt'
import { FilePreview } from './FilePreview'
import { FolderList } from './FolderList'
import { RefField } from './RefField'
import { useRepositoryFiles } from './useRepositoryFiles'

export interface GitLabCodeViewProps {
  gitlabConnected: boolean
  projects: readonly GitLabProject[]
  /** The repository that the view opens with, also when it isn't among the selected ones. */
  scopedProjectId?: string
}

/** The files of one repository, read straight from GitLab. */
export function GitLabCodeView({ gitlabConnected, projects, scopedProjectId }: GitLabCodeViewProps) {
  const [projectId, setProjectId] = useState(scopedProjectId)
  // The `scopedProjectId` seen last, kept only to notice when the prop changes.
  const [scope, setScope] = useState(scopedProjectId)
  // State is set while rendering, so React renders again before the children see the old
  // repository. `scope` has to be updated here, or the condition would hold on every pass and
  // never settle. When the scope becomes undefined, the repository in view stays.
  if (scope !== scopedProjectId) {
    setScope(scopedProjectId)
    if (scopedProjectId) setProjectId(scopedProjectId)
  }
  const offered = useMemo(() => listBrowseProjects(projects, scopedProjectId), [projects, scopedProjectId])
  const options = useMemo(
    () => offered.map(({ id, pathWithNamespace }) => ({ value: id, label: pathWithNamespace })),
    [offered],
  )
  // The search covers all `projects`, so a repository that is unticked while open stays open. An
  // id that is no longer there falls back to the first one offered, and with nothing offered the
  // result is undefined.
  const project = projects.find(({ id }) => id === projectId) ?? offered[0]
  // Hooks must run on every render, so this stands before the early returns. Without a project,
  // `loadTree` and `openFile` return at once.
  const files = useRepositoryFiles(gitlabConnected ? project : undefined)

  if (!gitlabConnected) return <GitLabConnectPrompt message="Connect GitLab to browse repository files." />
  if (!project) return <GitLabConnectPrompt message="Select at least one repository on the Repos view." />
  // One element for two places: the toolbar once there are entries, the start pane before that. It
  // passes `files.path`, so after a change of ref the same folder is read again.
  const loadTree = (
    <Button
      // The button stands out while the chosen branch or tag isn't the one that is listed.
      look={files.entriesRef === files.ref ? undefined : 'primary'}
      icon={FolderTree}
      busy={files.treeState === 'loading'}
      onClick={() => files.loadTree(files.path)}
    >
      Load tree
    </Button>
  )
  return (
    <section className="development-panes files">
      <DevelopmentTools>
        <SearchableSelect
          className="files__project"
          ariaLabel="Repository"
          searchPlaceholder="Search repositories"
          minMenuWidth={280}
          value={project.id}
          options={options}
          onChange={setProjectId}
        />
        <RefField value={files.ref} branches={files.branches} onChange={files.setRef} />
        {files.entries && loadTree}
      </DevelopmentTools>
      {files.entries ? (
        <>
          <FolderList files={files} />
          <FilePreview files={files} />
        </>
      ) : (
        <div className="development-pane files__start">
          {files.treeFailure && <Banner tone="bad">{files.treeFailure}</Banner>}
          <EmptyState title={project.name} actions={loadTree}>
            Load tree to browse files at the selected ref.
          </EmptyState>
        </div>
      )}
    </section>
  )
}

/** The selected repositories, and last the one that the view was opened for. */
function listBrowseProjects(projects: readonly GitLabProject[], scopedProjectId?: string): GitLabProject[] {
  // The test for `!selected` keeps a repository from being offered twice. With A and B ticked,
  // scope C gives A, B, C, while scope B gives just A, B.
  const scoped = projects.filter(({ id, selected }) => id === scopedProjectId && !selected)
  return [...projects.filter(({ selected }) => selected), ...scoped]
}
