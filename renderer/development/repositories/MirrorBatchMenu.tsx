/*
 * Offers clone and pull for the ticked repositories in a select that serves as a menu of actions.
 * Its `value` stays fixed, so no choice remains after a pick; the action goes to `onChoose` along
 * with the projects it applies to.
 */
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { Select } from '../../foundation/controls/select/Select'
import { type MirrorAction, projectsEligibleForClone, projectsEligibleForPull } from './mirrorBatch'

interface MirrorBatchMenuProps {
  projects: readonly GitLabProject[]
  disabled: boolean
  onChoose: (action: MirrorAction, targets: GitLabProject[]) => void
}

/** What can be done to all ticked repositories at once. For a single one, the button in its row is enough. */
export function MirrorBatchMenu({ projects, disabled, onChoose }: MirrorBatchMenuProps) {
  const selected = projects.filter(project => project.selected).length
  if (selected < 2) return null
  // The two lists needn't add up to `selected`, as a repository that is being cloned fits neither.
  // With one `ready`, one `none` and one `cloning` ticked, the menu reads 3 selected, Clone (1)
  // and Pull (1).
  const targets = { clone: projectsEligibleForClone(projects), pull: projectsEligibleForPull(projects) }
  const { clone, pull } = targets
  return (
    <Select
      className="mirror-batch-menu"
      ariaLabel="Actions for the selected repositories"
      displayLabel={`Actions (${selected} selected)`}
      value=""
      options={[
        { value: 'clone', label: `Clone (${clone.length})`, disabled: clone.length === 0 },
        { value: 'pull', label: `Pull (${pull.length})`, disabled: pull.length === 0 },
      ]}
      disabled={disabled}
      minMenuWidth={220}
      onChange={action => onChoose(action as MirrorAction, targets[action as MirrorAction])}
    />
  )
}
