/*
 * Searches the stored merge requests of the workspace's GitLab connection, which needn't work any
 * more, and returns them in short form.
 */
import { searchMergeRequestsFromDb } from '../../../store/gitlab/mergeRequests'
import { limit, oneOf, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { requireGitLab } from './gitlabConnection'
import { summarizeMergeRequest } from './mergeRequestSummary'

export const searchMergeRequests = defineTool({
  name: 'search_merge_requests',
  description:
    'Search cached GitLab merge requests by title, description, or branch, optionally filtered by state.',
  parameters: {
    query: requiredText(),
    state: oneOf('opened', 'merged', 'closed', 'locked'),
    limit: limit(25, 15),
  },
  // The options hold the state and the limit, which go to the store as they are.
  run({ query, ...options }) {
    const { id } = requireGitLab()
    // A query of nothing but spaces is refused too.
    if (!query.trim()) throw new Error('query is required.')
    return searchMergeRequestsFromDb(id, query, options).map(summarizeMergeRequest)
  },
})
