import type { GitLabProject } from '../../../shared/gitlabProjects'
import { allShownSelected, toggleAllShown } from './chooseProjects'
import type { MirrorWork } from './mirrorBatch'
import { RepositoryRow, type RepositoryRowProps } from './RepositoryRow'

interface RepositoryTableProps
  extends Pick<RepositoryRowProps, 'onMirror' | 'onBrowseCommits' | 'onBrowseCode'> {
  projects: readonly GitLabProject[]
  selectedIds: readonly string[]
  mirrorWork: MirrorWork
  onSelect: (projectIds: string[]) => void
}

export function RepositoryTable({
  projects,
  selectedIds,
  mirrorWork,
  onSelect,
  ...actions
}: RepositoryTableProps) {
  const selected = new Set(selectedIds)
  const all = allShownSelected(selectedIds, projects)
  const some = !all && projects.some(({ id }) => selected.has(id))
  return (
    <table className="qm-table repository-table">
      <thead>
        <tr>
          <th>
            <input
              ref={box => {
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
        {projects.map(project => (
          <RepositoryRow
            key={project.id}
            project={project}
            selected={selected.has(project.id)}
            mirrorsBusy={mirrorWork.working}
            inWork={mirrorWork.projectId === project.id}
            onToggle={() =>
              onSelect(
                selected.has(project.id)
                  ? selectedIds.filter(id => id !== project.id)
                  : [...selectedIds, project.id],
              )
            }
            {...actions}
          />
        ))}
      </tbody>
    </table>
  )
}
