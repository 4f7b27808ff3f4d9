/*
 * Answers GitLab requests by unpacking each input and passing it to the GitLab modules, the store
 * or the sync code. Connecting tests the credentials first and replaces the stored connection
 * afterwards. Work that can be stopped has a cancel request beside it, which reports whether
 * something was cancelled. Identity links tie a Jira connection to a GitLab one, so both must
 * exist in the active workspace before a link is saved.
 */
import type { gitlabRequests } from '../../../../shared/gitlab/gitlab'
import { longTaskIds } from '../../../../shared/sync/longTasks'
import {
  getIncompleteGitCommitsStats,
  listCachedGitLabCommitAuthors,
  listCachedGitLabCommits,
  searchCachedGitLabCommits,
} from '../../../gitlab/cachedCommits'
import { getGitLabCommitDiff } from '../../../gitlab/commitDiff'
import { createGitLabConnection, testGitLabConnection } from '../../../gitlab/connectGitLab'
import { listGitLabUsersForMapping } from '../../../gitlab/identities/listGitLabUsersForMapping'
import { cancelGitLabMirrorJob } from '../../../gitlab/mirrors/mirrorJobs'
import {
  listCachedGitLabProjects,
  refreshGitLabProjects,
  setSelectedGitLabProjects,
} from '../../../gitlab/projects'
import { removeIncompleteGitCommits, repairIncompleteGitCommits } from '../../../gitlab/repairCommits'
import {
  getGitLabRepositoryFile,
  getGitLabRepositoryTree,
  listCachedGitLabBranches,
} from '../../../gitlab/repositoryFiles'
import { cloneCachedGitLabProject, fetchCachedGitLabMirror } from '../../../gitlab/repositoryMirrors'
import {
  listItemsLinkedToCommit,
  manualLinkCommitTicket,
  manualUnlinkCommitTicket,
} from '../../../gitlab/ticketLinks'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { listCommitsForTicketFromDb } from '../../../store/gitlab/commitTicketLinks'
import { deleteIdentityLink, upsertIdentityLink } from '../../../store/gitlab/identityLinks'
import { listMergeRequestsForTicketFromDb } from '../../../store/gitlab/mergeRequests'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { cancelGitLabSync } from '../../../sync/syncRegistry'
import { disconnectProvider, replaceConnection } from '../../connections/connectProvider'
import { runManualGitLabSync } from '../../sync/manualSyncs'
import type { Handlers } from '../handler'
import { runLongTask } from '../runLongTask'

export const gitlabHandlers: Handlers<typeof gitlabRequests> = {
  gitlabConnect: async input => {
    // The test comes before the replacement: if it rejects, replaceConnection is never reached and
    // the present connection isn't touched.
    const connection = createGitLabConnection(await testGitLabConnection(input))
    // The token goes along as a second argument, apart from the connection built out of the test's
    // result.
    return replaceConnection(connection, { personalAccessToken: input.personalAccessToken })
  },
  gitlabDisconnect: () => disconnectProvider('gitlab'),
  gitlabRefreshProjects: refreshGitLabProjects,
  gitlabListProjects: listCachedGitLabProjects,
  gitlabSetSelectedProjects: ({ projectIds }) => setSelectedGitLabProjects(projectIds),
  gitlabSync: runManualGitLabSync,
  // A sync is cancelled by workspace, so this reaches the one of the workspace that is active when
  // the request comes in. Mirror jobs further down are cancelled by project instead.
  gitlabCancelSync: () => ({ cancelled: cancelGitLabSync(getActiveWorkspaceId()) }),
  gitlabListCommits: listCachedGitLabCommits,
  gitlabListCommitAuthors: listCachedGitLabCommitAuthors,
  gitlabSearchCommits: searchCachedGitLabCommits,
  gitlabIncompleteCommitsStats: getIncompleteGitCommitsStats,
  gitlabListCommitsForTicket: ({ ticketId }) => listCommitsForTicketFromDb(ticketId),
  gitlabMrsForTicket: ({ ticketId }) => listMergeRequestsForTicketFromDb(ticketId),
  gitlabCommitLinks: ({ commitId }) => listItemsLinkedToCommit(commitId),
  gitlabLinkCommitTicket: ({ commitId, ticketId, jiraKey }) =>
    manualLinkCommitTicket(commitId, ticketId, jiraKey),
  gitlabUnlinkCommitTicket: ({ commitId, ticketId }) => manualUnlinkCommitTicket(commitId, ticketId),
  gitlabListRepositoryTree: ({ projectId, ref, path }) => getGitLabRepositoryTree(projectId, ref, path),
  gitlabGetRepositoryFile: ({ projectId, ref, path }) => getGitLabRepositoryFile(projectId, ref, path),
  gitlabListBranches: ({ projectId }) => listCachedGitLabBranches(projectId),
  gitlabGetCommitDiff: ({ projectId, sha }) => getGitLabCommitDiff(projectId, sha),
  gitlabCloneProject: ({ projectId }) => cloneCachedGitLabProject(projectId),
  gitlabFetchMirror: ({ projectId }) => fetchCachedGitLabMirror(projectId),
  gitlabCancelMirror: ({ projectId }) => ({ cancelled: cancelGitLabMirrorJob(projectId) }),
  gitlabRemoveIncompleteCommits: removeIncompleteGitCommits,
  // The input is unused. The calling window is needed, because runLongTask sends the progress
  // there and, if the repair fails without a message of its own, the text given here.
  gitlabRepairIncompleteCommits: (_, caller) =>
    runLongTask(longTaskIds.repairCommits, caller, 'Repair failed.', repairIncompleteGitCommits),
  gitlabListUsersForMapping: listGitLabUsersForMapping,
  // Builds the whole mapping list and keeps its links alone, so this request costs as much as
  // gitlabListUsersForMapping and fails whenever that does.
  gitlabListIdentityLinks: async () => (await listGitLabUsersForMapping()).links,
  gitlabUpsertIdentityLink: input => {
    // The destructured names follow the order of the lookups, so the two must be changed together.
    const [jira, gitlab] = [
      findConnectionForActiveWorkspace('jira'),
      findConnectionForActiveWorkspace('gitlab'),
    ]
    // A link is stored with the ids of both connections, so one missing side is enough to refuse
    // it, before anything is written.
    if (!jira || !gitlab) throw new Error('Connect Jira and GitLab before mapping users.')
    // The ids come after the spread, so the connections found here win over fields of the same
    // name in the input.
    return upsertIdentityLink({ ...input, jiraConnectionId: jira.id, gitlabConnectionId: gitlab.id })
  },
  gitlabDeleteIdentityLink: ({ id }) => {
    deleteIdentityLink(id)
    // Tells that the deletion ran without throwing. It doesn't tell whether a link with this id
    // existed.
    return { deleted: true }
  },
}
