/*
 * Draws a row for each project and turns what happens in a row into calls to the parent. Rows
 * report only an id, and the matching project is looked up here before it is passed on. The
 * selection belongs to the parent, which gets a complete new list of ids with each change.
 */
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { allShownSelected, toggleAllShown } from './chooseProjects'
import type { MirrorAction, MirrorWork } from './mirrorBatch'
import { RepositoryRow } from './RepositoryRow'

interface RepositoryTableProps {
  projects: readonly GitLabProject[]
  selectedIds: readonly string[]
  mirrorWork: MirrorWork
  onSelect: (projectIds: string[]) => void
  onMirror: (action: MirrorAction, project: GitLabProject) => void
  onBrowseCommits: (project: GitLabProject) => void
  onBrowseCode: (project: GitLabProject) => void
}

export function RepositoryTable({
  projects,
  selectedIds,
  mirrorWork,
  onSelect,
  onMirror,
  onBrowseCommits,
  onBrowseCode,
}: RepositoryTableProps) {
  const selected = new Set(selectedIds)
  // Only the listed projects count. With A and B ticked but A and C listed, `all` is false and
  // `some` is true, so the box in the head is half ticked. An empty list gives false for both.
  const all = allShownSelected(selectedIds, projects)
  const some = !all && projects.some(({ id }) => selected.has(id))

  // The rows are memoised and take ids, not records, so the record is found at the time of the
  // click. An id that is no longer listed does nothing.
  const withProject = (act: (project: GitLabProject) => void) => (projectId: string) => {
    const project = projects.find(({ id }) => id === projectId)
    if (project) act(project)
  }
  const browseCommits = useSteadyCallback(withProject(onBrowseCommits))
  const browseCode = useSteadyCallback(withProject(onBrowseCode))
  // The same test on `ready` picks the label of the button in the row, so the two have to change
  // together.
  const mirror = useSteadyCallback(
    withProject(project => onMirror(project.mirrorStatus === 'ready' ? 'pull' : 'clone', project)),
  )
  // Starts from all `selectedIds`, so ticks that the search hides are kept. From A and B, a click
  // on B leaves A, and a click on C gives A, B, C.
  const toggle = useSteadyCallback((projectId: string) =>
    onSelect(
      selected.has(projectId) ? selectedIds.filter(id => id !== projectId) : [...selectedIds, projectId],
    ),
  )

  return (
    <table className="qm-table repository-table">
      <thead>
        <tr>
          <th>
            <input
              ref={box => {
                // HTML has no attribute for `indeterminate`, so it is set on the element. This ref
                // is a new function with each render, so React calls it again and the state stays
                // current; the check covers the call with null.
                if (box) box.indeterminate = some
              }}
              type="checkbox"
              className="qm-check"
              aria-label={all ? 'Deselect all repositories in list' : 'Select all repositories in list'}
              checked={all}
              disabled={projects.length === 0}
              onChange={() => onSelect(toggleAllShown(selectedIds, projects))}
            />
          </th>
          <th>Repository</th>
          <th>Mirror</th>
          <th className="number">Size</th>
          <th>Action</th>
        </tr>
      </thead>
      <tbody>
        {projects.map(({ id, pathWithNamespace, mirrorStatus, mirrorError, repositorySizeBytes }) => (
          <RepositoryRow
            key={id}
            id={id}
            path={pathWithNamespace}
            mirrorStatus={mirrorStatus}
            mirrorError={mirrorError}
            sizeBytes={repositorySizeBytes}
            selected={selected.has(id)}
            mirrorsBusy={mirrorWork.working}
            inWork={mirrorWork.projectId === id}
            onToggle={toggle}
            onMirror={mirror}
            onBrowseCommits={browseCommits}
            onBrowseCode={browseCode}
          />
        ))}
      </tbody>
    </table>
  )
}
