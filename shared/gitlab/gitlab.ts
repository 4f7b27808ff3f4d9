/*
 * Lists what the page can ask about GitLab, from connecting and syncing to commits, mirrors and
 * identity links, and the one event pushed back. Where a request has a send function, it turns the
 * plain arguments of the bridge method into the object that the input schema expects. Sync, the
 * commit list and the author list replace a missing input with an empty object before parsing, so
 * the defaults and limits of their schemas still apply. Two replies are repaired rather than
 * refused: authors that aren't an array become an empty list, and a missing count becomes 0.
 */
import { z } from 'zod'
import { connectionSummarySchema } from '../connections/connections'
import { ticketSchema } from '../jira/jiraTickets'
import { noInput } from '../noInput'
import { pushedEvent, request } from '../request'
import { truthValue } from '../truthValue'
import {
  commitDiffFileSchema,
  commitLinksInputSchema,
  commitTicketLinkSchema,
  gitCommitSchema,
  gitlabGetCommitDiffInputSchema,
  gitlabLinkCommitInputSchema,
  gitlabListCommitAuthorsInputSchema,
  gitlabListCommitsForTicketInputSchema,
  gitlabListCommitsInputSchema,
  gitlabSearchCommitsInputSchema,
  gitlabUnlinkCommitInputSchema,
} from './gitlabCommits'
import {
  gitlabCloneProjectInputSchema,
  gitlabConnectInputSchema,
  gitlabProjectSchema,
  gitlabSetSelectedProjectsInputSchema,
} from './gitlabProjects'
import {
  gitlabBranchSchema,
  gitlabRepositoryFileInputSchema,
  gitlabRepositoryTreeInputSchema,
  repositoryFileContentSchema,
  repositoryTreeEntrySchema,
} from './gitlabRepositories'
import { gitlabSyncInputSchema, gitlabSyncProgressSchema, gitlabSyncResultSchema } from './gitlabSync'
import {
  gitlabUpsertIdentityLinkInputSchema,
  gitlabUsersForMappingSchema,
  identityLinkSchema,
} from './identityLinks'
import { mergeRequestSchema, mrsForTicketInputSchema } from './mergeRequests'

/**
 * Wraps a bare project id as the input of the four requests that concern a single project:
 * cloning, fetching and cancelling its mirror, and listing its branches. They share one input
 * schema too, so a field added to that schema as required has to be added here as well, or all
 * four would fail their input check. Requests that need more than the id, such as the diff of a
 * commit, build their own object instead.
 */
const projectOf = (projectId: string) => ({ projectId })

/** The replies given as `z.custom` reach the page just as the back end sent them. */
export const gitlabRequests = {
  gitlabCommitLinks: request(
    'gitlab:commitLinks',
    'getCommitLinkedItems',
    commitLinksInputSchema,
    z.object({ tickets: ticketSchema.array(), mergeRequests: mergeRequestSchema.array() }),
    (commitId: string) => ({ commitId }),
  ),
  gitlabMrsForTicket: request(
    'gitlab:mrsForTicket',
    'listMergeRequestsForTicket',
    mrsForTicketInputSchema,
    mergeRequestSchema.array(),
    (ticketId: string) => ({ ticketId }),
  ),
  gitlabConnect: request(
    'gitlab:connect',
    'connectGitLab',
    gitlabConnectInputSchema,
    connectionSummarySchema,
  ),
  gitlabDisconnect: request(
    'gitlab:disconnect',
    'disconnectGitLab',
    noInput,
    connectionSummarySchema.array(),
  ),
  gitlabRefreshProjects: request(
    'gitlab:refreshProjects',
    'refreshGitLabProjects',
    noInput,
    gitlabProjectSchema.array(),
  ),
  gitlabListProjects: request(
    'gitlab:listProjects',
    'listGitLabProjects',
    noInput,
    gitlabProjectSchema.array(),
  ),
  gitlabSetSelectedProjects: request(
    'gitlab:setSelectedProjects',
    'setSelectedGitLabProjects',
    gitlabSetSelectedProjectsInputSchema,
    gitlabProjectSchema.array(),
    (projectIds: string[]) => ({ projectIds }),
  ),
  gitlabSync: request(
    'gitlab:sync',
    'syncGitLab',
    gitlabSyncInputSchema.prefault({}),
    gitlabSyncResultSchema,
  ),
  gitlabCancelSync: request(
    'gitlab:cancelSync',
    'cancelGitLabSync',
    noInput,
    z.object({ cancelled: truthValue }),
  ),
  gitlabListCommits: request(
    'gitlab:listCommits',
    'listGitLabCommits',
    gitlabListCommitsInputSchema.prefault({}),
    gitCommitSchema.array(),
  ),
  gitlabListCommitAuthors: request(
    'gitlab:listCommitAuthors',
    'listGitLabCommitAuthors',
    gitlabListCommitAuthorsInputSchema.prefault({}),
    z
      .custom<string[]>()
      .transform(reply => (Array.isArray(reply) ? reply.filter(name => typeof name === 'string') : [])),
  ),
  gitlabListCommitsForTicket: request(
    'gitlab:listCommitsForTicket',
    'listGitLabCommitsForTicket',
    gitlabListCommitsForTicketInputSchema,
    gitCommitSchema.array(),
    (ticketId: string) => ({ ticketId }),
  ),
  gitlabLinkCommitTicket: request(
    'gitlab:linkCommitTicket',
    'linkGitLabCommitTicket',
    gitlabLinkCommitInputSchema,
    commitTicketLinkSchema.array(),
  ),
  gitlabUnlinkCommitTicket: request(
    'gitlab:unlinkCommitTicket',
    undefined,
    gitlabUnlinkCommitInputSchema,
    commitTicketLinkSchema.array(),
  ),
  gitlabListRepositoryTree: request(
    'gitlab:listRepositoryTree',
    'listGitLabRepositoryTree',
    gitlabRepositoryTreeInputSchema,
    repositoryTreeEntrySchema.array(),
  ),
  gitlabGetRepositoryFile: request(
    'gitlab:getRepositoryFile',
    'getGitLabRepositoryFile',
    gitlabRepositoryFileInputSchema,
    repositoryFileContentSchema,
  ),
  gitlabListIdentityLinks: request(
    'gitlab:listIdentityLinks',
    undefined,
    noInput,
    identityLinkSchema.array(),
  ),
  gitlabUpsertIdentityLink: request(
    'gitlab:upsertIdentityLink',
    'upsertGitLabIdentityLink',
    gitlabUpsertIdentityLinkInputSchema,
    identityLinkSchema,
  ),
  gitlabDeleteIdentityLink: request(
    'gitlab:deleteIdentityLink',
    'deleteGitLabIdentityLink',
    z.object({ id: z.string() }),
    z.custom<{ deleted: true }>(),
    (id: string) => ({ id }),
  ),
  gitlabListUsersForMapping: request(
    'gitlab:listUsersForMapping',
    'listGitLabUsersForMapping',
    noInput,
    gitlabUsersForMappingSchema,
  ),
  gitlabSearchCommits: request(
    'gitlab:searchCommits',
    'searchGitLabCommits',
    gitlabSearchCommitsInputSchema,
    gitCommitSchema.array(),
    (query: string, limit?: number, within?: { projectIds?: string[]; authorName?: string }) => ({
      query,
      limit,
      ...within,
    }),
  ),
  gitlabCloneProject: request(
    'gitlab:cloneProject',
    'cloneGitLabProject',
    gitlabCloneProjectInputSchema,
    z.custom<{ mirrorPath: string; commitsIngested: number }>(),
    projectOf,
  ),
  gitlabFetchMirror: request(
    'gitlab:fetchMirror',
    'fetchGitLabMirror',
    gitlabCloneProjectInputSchema,
    z.custom<{ commitsIngested: number }>(),
    projectOf,
  ),
  gitlabCancelMirror: request(
    'gitlab:cancelMirror',
    'cancelGitLabMirror',
    gitlabCloneProjectInputSchema,
    z.custom<{ cancelled: boolean }>(),
    projectOf,
  ),
  gitlabGetCommitDiff: request(
    'gitlab:getCommitDiff',
    'getGitLabCommitDiff',
    gitlabGetCommitDiffInputSchema,
    commitDiffFileSchema.array(),
    (projectId: string, sha: string) => ({ projectId, sha }),
  ),
  gitlabListBranches: request(
    'gitlab:listBranches',
    'listGitLabBranches',
    gitlabCloneProjectInputSchema,
    gitlabBranchSchema.array(),
    projectOf,
  ),
  gitlabIncompleteCommitsStats: request(
    'gitlab:incompleteCommitsStats',
    'getGitLabIncompleteCommitsStats',
    noInput,
    z.custom<{ count: number }>().transform(reply => ({ count: Number(reply?.count ?? 0) })),
  ),
  gitlabRemoveIncompleteCommits: request(
    'gitlab:removeIncompleteCommits',
    'removeGitLabIncompleteCommits',
    noInput,
    z.custom<{ removed: number; remaining: number }>(),
  ),
  gitlabRepairIncompleteCommits: request(
    'gitlab:repairIncompleteCommits',
    'repairGitLabIncompleteCommits',
    noInput,
    z.custom<{ incompleteBefore: number; repaired: number; removed: number; remaining: number }>(),
  ),
}

/**
 * Progress travels on a channel of its own, apart from the reply to the sync request, which
 * carries only the result. An event has no input schema, because the page doesn't ask for it: the
 * entry holds just the channel, the name of the method that subscribes and the schema of what is
 * pushed. These keys are merged with the events of the other areas, so they must be unique among
 * them.
 */
export const gitlabEvents = {
  gitlabSyncProgress: pushedEvent('gitlab:syncProgress', 'onGitLabSyncProgress', gitlabSyncProgressSchema),
}
