/*
 * Reports a chosen commit twice: first with an empty diff marked as loading, then with the diff or
 * the reason why it failed. A ref holds the newest choice, and an answer is passed on only while
 * its commit is still that one.
 */
import { useEffect, useRef, useState } from 'react'
import type { CommitDiffFile, GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { failureText } from '../../foundation/failureText'
import { prepareCommitDiffs } from '../diff/CommitDiffPanel'

export interface CommitInspection {
  commit: GitCommit
  diff: CommitDiffFile[]
  diffState: 'loading' | 'idle'
  /** Why there is no diff. */
  diffFailure?: string
}

/** Hands over the chosen commit at once, and its diff when it has come, unless another was chosen meanwhile. */
export function useCommitInspection(onCommitInspect: (inspection: CommitInspection) => void) {
  const [chosenId, setChosenId] = useState<string>()
  const newest = useRef<GitCommit>(undefined)
  useEffect(() => {
    prepareCommitDiffs()
    return () => {
      // An answer that comes after unmounting then matches no commit and is dropped.
      newest.current = undefined
    }
  }, [])

  async function loadCommitDiff(commit: GitCommit) {
    newest.current = commit
    setChosenId(commit.id)
    onCommitInspect({ commit, diff: [], diffState: 'loading' })
    const answer = await window.quartzMill.getGitLabCommitDiff(commit.projectId, commit.sha).then(
      diff => ({ diff }),
      error => ({ diff: [], diffFailure: failureText(error, 'Unable to load the diff.') }),
    )
    // Compared by identity, so an equal commit in a new object counts as another choice.
    if (newest.current === commit) onCommitInspect({ commit, diffState: 'idle', ...answer })
  }

  return { chosenId, loadCommitDiff }
}
