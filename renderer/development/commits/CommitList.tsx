/*
 * Draws the commits as a scrolling list of rows and hands the chosen one to the parent. It keeps
 * no choice of its own: chosenId comes in, marks the matching row and is also what brings that row
 * into sight. The list is one stop for the Tab key, which is why the rows take their controls out
 * of the tab order.
 */
import { type ReactNode, useMemo, useRef } from 'react'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { LongList } from '../../foundation/components/LongList'
import { oneTabStop } from '../../foundation/layers/oneTabStop'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { useChosenInSight } from '../useChosenInSight'
import { CommitRow } from './CommitRow'

interface CommitListProps {
  commits: readonly GitCommit[]
  /** Given when the commits may be of several repositories: then each row names its own. */
  projects?: readonly GitLabProject[]
  chosenId?: string
  jiraConnected: boolean
  /** Stands below the last commit. */
  end?: ReactNode
  onChoose: (commit: GitCommit) => void
}

export function CommitList({ commits, projects, chosenId, jiraConnected, end, onChoose }: CommitListProps) {
  const list = useRef<HTMLDivElement>(null)
  useChosenInSight(list, chosenId)
  // The rows are memoised, so a callback that changed with each drawing would draw them all again.
  const choose = useSteadyCallback(onChoose)
  // Without projects the map is empty, each lookup gives undefined, and the rows name no
  // repository.
  const paths = useMemo(
    () => new Map(projects?.map(({ id, pathWithNamespace }) => [id, pathWithNamespace])),
    [projects],
  )
  return (
    <div ref={list} className="commit-list qm-scroll" {...oneTabStop}>
      <LongList items={commits} partLength={40} itemHeight={50}>
        {commit => (
          <CommitRow
            key={commit.id}
            commit={commit}
            repoPath={paths.get(commit.projectId)}
            chosen={commit.id === chosenId}
            jiraConnected={jiraConnected}
            onChoose={choose}
          />
        )}
      </LongList>
      {end}
    </div>
  )
}
