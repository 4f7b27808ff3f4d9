import { Code, GitCommitHorizontal } from 'lucide-react'
import { memo } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'
import { RepoPath } from '../RepoPath'
import { formatMirrorStatus, formatRepositorySize } from './mirrorTexts'

/** Takes facts, not the project's record: that is a new one with every answer, also when the row stays as it is. */
interface RepositoryRowProps extends Pick<GitLabProject, 'id' | 'mirrorStatus' | 'mirrorError'> {
  path: string
  sizeBytes?: number
  selected: boolean
  /** Some mirror is being worked on; a second one has to wait. */
  mirrorsBusy: boolean
  /** The mirror of this repository is being worked on. */
  inWork: boolean
  onToggle: (projectId: string) => void
  onMirror: (projectId: string) => void
  onBrowseCommits: (projectId: string) => void
  onBrowseCode: (projectId: string) => void
}

export const RepositoryRow = memo(function RepositoryRow({
  id,
  path,
  mirrorStatus,
  mirrorError,
  sizeBytes,
  selected,
  mirrorsBusy,
  inWork,
  onToggle,
  onMirror,
  onBrowseCommits,
  onBrowseCode,
}: RepositoryRowProps) {
  const status = inWork && mirrorStatus !== 'ready' ? 'cloning' : mirrorStatus
  return (
    <tr>
      <td>
        <input
          type="checkbox"
          className="qm-check"
          aria-label={`Select ${path}`}
          checked={selected}
          onChange={() => onToggle(id)}
        />
      </td>
      <td>
        <strong className="repository-path">
          <RepoPath path={path} />
        </strong>
      </td>
      <td>
        <span
          className="qm-pill mirror-status"
          data-tone={TONES[status]}
          data-tooltip={status === 'error' ? mirrorError : undefined}
        >
          {formatMirrorStatus(status)}
        </span>
      </td>
      <td className="number muted">{formatRepositorySize(sizeBytes)}</td>
      <td>
        <div className="repository-actions">
          <IconButton
            small
            icon={GitCommitHorizontal}
            label={`Browse commits for ${path}`}
            tooltip="Browse commits"
            onClick={() => onBrowseCommits(id)}
          />
          <IconButton
            small
            icon={Code}
            label={`Browse code for ${path}`}
            tooltip="Browse code"
            onClick={() => onBrowseCode(id)}
          />
          <Button
            small
            busy={inWork}
            disabled={mirrorsBusy || mirrorStatus === 'cloning'}
            onClick={() => onMirror(id)}
          >
            {mirrorStatus === 'ready' ? 'Pull' : 'Clone'}
          </Button>
        </div>
      </td>
    </tr>
  )
})

/** Only what is under way or has failed is coloured. */
const TONES = { none: undefined, ready: undefined, cloning: 'info', error: 'bad' }
