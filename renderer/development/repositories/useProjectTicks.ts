/*
 * Shows ticks at once while they are being saved, then falls back to what `projects` says, whether
 * the save succeeded or failed.
 */
import { useMemo, useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { failureText } from '../../foundation/failureText'

/** The whole set is saved each time, so a quick second tick builds on what the first one asked for. */
export function useProjectTicks(
  projects: readonly GitLabProject[],
  onSetSelectedProjects: (projectIds: string[]) => Promise<void>,
) {
  const [intendedIds, setIntendedIds] = useState<string[]>()
  const [failure, setFailure] = useState<string>()
  const savedIds = useMemo(() => projects.filter(({ selected }) => selected).map(({ id }) => id), [projects])

  async function saveTicks(projectIds: string[]) {
    setIntendedIds(projectIds)
    setFailure(undefined)
    try {
      await onSetSelectedProjects(projectIds)
    } catch (error) {
      setFailure(failureText(error, 'Unable to save the selected repositories.'))
    } finally {
      // Compares the arrays themselves, so just the latest save clears the intent. When a second
      // tick overtakes the first, the first finds another array here and leaves it.
      setIntendedIds(current => (current === projectIds ? undefined : current))
    }
  }

  return {
    selectedIds: intendedIds ?? savedIds,
    saveTicks,
    tickFailure: failure,
    dismissTickFailure: () => setFailure(undefined),
  }
}
