import { useState } from 'react'
import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'
import type { TeamCommitActivity } from '../../../shared/insights/teamActivity'
import type { Comment, Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { useNewestReply } from '../../foundation/useNewestReply'

export type StandupDetail =
  { kind: 'ticket'; ticket: Ticket } | { kind: 'commit'; commit: TeamCommitActivity }

/** A ticket's comments or a commit's files, or the reason why they couldn't be loaded. */
export interface LoadedDetail {
  comments?: Comment[]
  files?: CommitDiffFile[]
  failure?: string
}

/** The ticket or commit that is open during a participant's turn, with its comments or files. */
export function useStandupDetail() {
  const [detail, setDetail] = useState<StandupDetail>()
  const loaded = useNewestReply(detail, loadDetail)
  return {
    detail,
    /** Undefined while it loads. */
    loaded,
    openTicket: (ticket: Ticket) => setDetail({ kind: 'ticket', ticket }),
    openCommit: (commit: TeamCommitActivity) => setDetail({ kind: 'commit', commit }),
    close: () => setDetail(undefined),
  }
}

async function loadDetail(detail: StandupDetail): Promise<LoadedDetail> {
  try {
    if (detail.kind === 'ticket')
      return { comments: await window.quartzMill.listJiraComments(detail.ticket.id) }
    const { projectId, sha } = detail.commit
    return { files: await window.quartzMill.getGitLabCommitDiff(projectId, sha) }
  } catch (error) {
    return { failure: failureText(error, 'Unable to load the diff.') }
  }
}
