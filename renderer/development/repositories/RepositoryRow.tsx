import { Code, GitCommitHorizontal } from 'lucide-react'
import type { GitLabProject } from '../../../shared/gitlabProjects'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'
import { RepoPath } from '../RepoPath'
import type { MirrorAction } from './mirrorBatch'
import { formatMirrorStatus, formatRepositorySize } from './mirrorTexts'

export interface RepositoryRowProps {
  project: GitLabProject
  selected: boolean
  /** Some mirror is being worked on; a second one has to wait. */
  mirrorsBusy: boolean
  /** This one is. */
  inWork: boolean
  onToggle: () => void
  onMirror: (action: MirrorAction, project: GitLabProject) => void
  onBrowseCommits: (project: GitLabProject) => void
  onBrowseCode: (project: GitLabProject) => void
}

export function RepositoryRow({
  project,
  selected,
  mirrorsBusy,
  inWork,
  onToggle,
  onMirror,
  onBrowseCommits,
  onBrowseCode,
}: RepositoryRowProps) {
  const { pathWithNamespace: path, mirrorStatus } = project
  const action = mirrorStatus === 'ready' ? 'pull' : 'clone'
  return (
    <tr>
      <td>
        <input
          type="checkbox"
          className="qm-check"
          aria-label={`Select ${path}`}
          checked={selected}
          onChange={onToggle}
        />
      </td>
      <td>
        <strong className="repository-path">
          <RepoPath path={path} />
        </strong>
      </td>
      <td>
        <MirrorStatus project={project} />
      </td>
      <td className="number muted">{formatRepositorySize(project.repositorySizeBytes)}</td>
      <td>
        <div className="repository-actions">
          <IconButton
            small
            icon={GitCommitHorizontal}
            label={`Browse commits for ${path}`}
            tooltip="Browse commits"
            onClick={() => onBrowseCommits(project)}
          />
          <IconButton
            small
            icon={Code}
            label={`Browse code for ${path}`}
            tooltip="Browse code"
            onClick={() => onBrowseCode(project)}
          />
          <Button
            small
            busy={inWork}
            disabled={mirrorsBusy || mirrorStatus === 'cloning'}
            onClick={() => onMirror(action, project)}
          >
            {action === 'pull' ? 'Pull' : 'Clone'}
          </Button>
        </div>
      </td>
    </tr>
  )
}

const TONES = { none: undefined, ready: undefined, cloning: 'info', error: 'bad' }

/** Only what is under way or has failed is coloured. */
function MirrorStatus({ project: { mirrorStatus, mirrorError } }: { project: GitLabProject }) {
  return (
    <span
      className={`qm-pill mirror-status mirror-status--${mirrorStatus}`}
      data-tone={TONES[mirrorStatus]}
      data-tooltip={mirrorStatus === 'error' ? mirrorError : undefined}
    >
      {formatMirrorStatus(mirrorStatus)}
    </span>
  )
}
