/*
 * Lists the paths that a commit touched, as far as they are stored. It finds the commit by its sha
 * and reads the paths by the commit's id.
 */
import { listCommitChangedPathsFromDb } from '../../../store/gitlab/commitChangedPaths'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { requireCommit } from './gitlabConnection'

export const getCommitChangedFiles = defineTool({
  name: 'get_commit_changed_files',
  description: 'The cached list of files a commit touched (path + change type).',
  parameters: { sha: requiredText('Full or short commit sha.') },
  run({ sha }) {
    const { id, shortSha, title } = requireCommit(sha)
    const changedFiles = listCommitChangedPathsFromDb(id)
    // An empty list may only mean that no paths were stored yet, so the note points to the tool
    // that fetches them.
    return {
      sha: shortSha,
      title,
      changedFiles,
      note: changedFiles.length
        ? undefined
        : 'No changed paths cached for this commit yet — call get_commit_diff to fetch them live.',
    }
  },
})
