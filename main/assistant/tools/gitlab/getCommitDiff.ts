/*
 * Fetches a commit's diff from GitLab and fits it into one text budget shared by all its files.
 * The commit must be in the store, which supplies its project and full sha.
 */
import { cutText } from '../../../../shared/text/cutText'
import { getGitLabCommitDiff } from '../../../gitlab/commitDiff'
import { TOOL_BODY_MAX_CHARS } from '../pageOf'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { requireCommit } from './gitlabConnection'

export const getCommitDiff = defineTool({
  name: 'get_commit_diff',
  description:
    'The actual diff of a commit (live from GitLab, truncated for large changes). Use to see what a fix really changed.',
  parameters: { sha: requiredText('Full or short commit sha.') },
  async run(input) {
    const { projectId, sha, shortSha, title } = requireCommit(input.sha)
    const changed = await getGitLabCommitDiff(projectId, sha)
    let left = TOOL_BODY_MAX_CHARS
    const files = []
    for (const { newPath, newFile, deletedFile, diff } of changed) {
      if (left <= 0) break
      files.push({ path: newPath, newFile, deletedFile, diff: cutText(diff, left) })
      // Subtracts the full length, so the rest falls below zero exactly when a diff was cut. With
      // 8,000 allowed, diffs of 5,000 and 4,000 leave 3,000, then -1,000, and the second is cut to
      // 3,000.
      left -= diff.length
    }
    const truncated = left < 0 || files.length < changed.length || undefined
    return { sha: shortSha, title, files, truncated, totalFiles: changed.length }
  },
})
