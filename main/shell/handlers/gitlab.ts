/*
 * Answers the GitLab requests: connecting, choosing projects, and reading commits, files, branches
 * and ticket links. Most handlers only unpack the input into positional arguments. Connecting and
 * mapping users do more, since they have conditions to meet before anything is stored. Syncing,
 * mirroring, commit diffs and repairs refuse, each group with its own message.
 */
import { gitlabRequests } from '../../../shared/gitlab'
import {
  getIncompleteGitCommitsStats,
  listCachedGitLabCommitAuthors,
  listCachedGitLabCommits,
  searchCachedGitLabCommits,
} from '../../gitlab/cachedCommits'
import { createGitLabConnection, testGitLabConnection } from '../../gitlab/connectGitLab'
import {
  listCachedGitLabProjects,
  refreshGitLabProjects,
  setSelectedGitLabProjects,
} from '../../gitlab/projects'
import {
  getGitLabRepositoryFile,
  getGitLabRepositoryTree,
  listCachedGitLabBranches,
} from '../../gitlab/repositoryFiles'
import {
  listItemsLinkedToCommit,
  manualLinkCommitTicket,
  manualUnlinkCommitTicket,
} from '../../gitlab/ticketLinks'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { deleteIdentityLink, upsertIdentityLink } from '../../store/gitlab/identityLinks'
import { listMergeRequestsForTicketFromDb } from '../../store/gitlab/mergeRequests'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { cancelGitLabSync } from '../../sync/syncRegistry'
import { disconnectProvider, replaceConnection } from '../connectProvider'
import { type Handlers, notBuiltYet } from '../handler'

/**
 * These entries are refused at the end of the table. One that gets a handler has to leave that
 * list too, because a later spread replaces an earlier property of the same name.
 */
const {
  gitlabSync,
  gitlabListIdentityLinks,
  gitlabListUsersForMapping,
  gitlabCloneProject,
  gitlabFetchMirror,
  gitlabCancelMirror,
  gitlabGetCommitDiff,
  gitlabRemoveIncompleteCommits,
  gitlabRepairIncompleteCommits,
} = gitlabRequests

export const gitlabHandlers: Handlers<typeof gitlabRequests> = {
  // The test comes first: if it rejects, `replaceConnection` is never reached and the existing
  // connection stays as it was.
  gitlabConnect: async input => {
    const connection = createGitLabConnection(await testGitLabConnection(input))
    // The token is handed over beside the connection, under the name of its field, and not as part
    // of the record.
    return replaceConnection(connection, 'personalAccessToken', input.personalAccessToken)
  },
  gitlabDisconnect: () => disconnectProvider('gitlab'),
  gitlabRefreshProjects: refreshGitLabProjects,
  gitlabListProjects: listCachedGitLabProjects,
  gitlabSetSelectedProjects: ({ projectIds }) => setSelectedGitLabProjects(projectIds),
  // Cancels for the active workspace only; the result of the registry call becomes the `cancelled`
  // field of the reply.
  gitlabCancelSync: () => ({ cancelled: cancelGitLabSync(getActiveWorkspaceId()) }),
  gitlabListCommits: listCachedGitLabCommits,
  gitlabListCommitAuthors: listCachedGitLabCommitAuthors,
  gitlabSearchCommits: ({ query, limit }) => searchCachedGitLabCommits(query, limit),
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
  // A link joins a person in Jira with one in GitLab, so it needs the ids of both connections.
  // They are looked up here and not taken from the page.
  gitlabUpsertIdentityLink: input => {
    const [jira, gitlab] = [
      findConnectionForActiveWorkspace('jira'),
      findConnectionForActiveWorkspace('gitlab'),
    ]
    // One missing connection is enough to refuse, before anything is written.
    if (!jira || !gitlab) throw new Error('Connect Jira and GitLab before mapping users.')
    // The ids stand after the spread, so they win over fields of the same name in the input.
    return upsertIdentityLink({ ...input, jiraConnectionId: jira.id, gitlabConnectionId: gitlab.id })
  },
  // The reply is fixed: it says that the call did not throw, not that a link with this id existed.
  gitlabDeleteIdentityLink: ({ id }) => {
    deleteIdentityLink(id)
    return { deleted: true }
  },
  ...notBuiltYet({ gitlabSync }, 'sync GitLab'),
  ...notBuiltYet({ gitlabListIdentityLinks, gitlabListUsersForMapping }, "match GitLab's people with Jira's"),
  ...notBuiltYet(
    { gitlabCloneProject, gitlabFetchMirror, gitlabCancelMirror },
    'copy repositories to this machine',
  ),
  ...notBuiltYet({ gitlabGetCommitDiff }, 'show what a commit changed'),
  ...notBuiltYet({ gitlabRemoveIncompleteCommits, gitlabRepairIncompleteCommits }, 'repair commits'),
}
