/*
 * Searches the stored commits and returns them in the short form of summarizeCommit.
 */
import { searchGitCommitsFromDb } from '../../../store/gitlab/commitQueries'
import { limit, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { summarizeCommit } from './commitSummary'
import { requireWorkingGitLab } from './gitlabConnection'

export const searchGitLabCommits = defineTool({
  name: 'search_gitlab_commits',
  description: 'Search cached GitLab commits by message, title, or author.',
  parameters: { query: requiredText(), limit: limit(30, 15) },
  // The connection must have the status connected, even though the search reads the store;
  // otherwise this throws before searching.
  run: ({ query, limit }) =>
    searchGitCommitsFromDb(requireWorkingGitLab().id, query, limit).map(summarizeCommit),
})
