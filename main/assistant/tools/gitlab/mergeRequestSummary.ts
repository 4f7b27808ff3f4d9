/*
 * Reduces a merge request to the fields that the model gets; a field added to the type stays
 * hidden until it is also named here.
 */
import type { MergeRequest } from '../../../../shared/gitlab/mergeRequests'

/** How the model sees merge requests. */
export function summarizeMergeRequest(mergeRequest: MergeRequest) {
  const { iid, title, state, sourceBranch, targetBranch, authorName, mergedAt, updatedAt, webUrl } =
    mergeRequest
  return {
    iid,
    title,
    state,
    sourceBranch,
    targetBranch,
    author: authorName,
    mergedAt,
    updatedAt,
    url: webUrl,
  }
}
