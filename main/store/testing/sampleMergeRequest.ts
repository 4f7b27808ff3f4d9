import type { MergeRequest } from '../../../shared/gitlab/mergeRequests'
import { gitlabProjectId, mergeRequestId } from '../gitlab/recordIds'

/** For tests: a merge request of connection "g", of its project 1, made on that day of March. */
export function sampleMergeRequest(iid: number, changes: Partial<MergeRequest> = {}): MergeRequest {
  const day = `2025-03-${String(iid).padStart(2, '0')}T09:00:00.000Z`
  return {
    id: mergeRequestId('g', '1', iid),
    projectId: gitlabProjectId('g', '1'),
    iid,
    title: `Change ${iid}`,
    description: '',
    state: 'opened',
    sourceBranch: `feature/${iid}`,
    targetBranch: 'main',
    createdAt: day,
    updatedAt: day,
    webUrl: `https://git.example/team/pay/-/merge_requests/${iid}`,
    ...changes,
  }
}
