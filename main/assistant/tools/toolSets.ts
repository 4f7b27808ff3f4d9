/*
 * Lists which tools a model is offered, and in which order, for the workspace's assistant and for
 * brainstorms. Both sets are spread from the same two shared lists, so a tool added to one of
 * those reaches both kinds of conversation. Each set adds its own tool for notes, and brainstorms
 * also get tools for drafting tickets and reading repositories. Names must differ within a set,
 * because `buildToolRegistry` throws at the second tool of the same name.
 */
import type { BrainstormTurn } from '../brainstorm/brainstormTurn'
import { getConfluenceDoc } from './confluence/getConfluenceDoc'
import { searchConfluenceDocs } from './confluence/searchConfluenceDocs'
import { getCommitChangedFiles } from './gitlab/getCommitChangedFiles'
import { getCommitDiff } from './gitlab/getCommitDiff'
import { listCommitsForTicket } from './gitlab/listCommitsForTicket'
import { listGitLabProjects } from './gitlab/listGitLabProjects'
import { listMergeRequestsForTicket } from './gitlab/listMergeRequestsForTicket'
import { queryFileChurn } from './gitlab/queryFileChurn'
import { searchGitLabCommits } from './gitlab/searchGitLabCommits'
import { searchMergeRequests } from './gitlab/searchMergeRequests'
import { summarizeSprintCommits } from './gitlab/summarizeSprintCommits'
import { getPersonActivity } from './insights/getPersonActivity'
import { getTicketHistory } from './insights/getTicketHistory'
import { getTicketTruth } from './insights/getTicketTruth'
import { queryTeamAnalytics } from './insights/queryTeamAnalytics'
import { queryTicketFlow } from './insights/queryTicketFlow'
import { getTicket } from './jira/getTicket'
import { listTickets } from './jira/listTickets'
import { refreshTicketFromJira } from './jira/refreshTicketFromJira'
import { searchJiraLive } from './jira/searchJiraLive'
import { searchTickets } from './jira/searchTickets'
import { updateSessionNotes } from './notes/updateSessionNotes'
import { updateWorkspaceNotes } from './notes/updateWorkspaceNotes'
import { proposeComment } from './proposals/proposeComment'
import { proposeDocDraft } from './proposals/proposeDocDraft'
import { proposeTicketDraft } from './proposals/proposeTicketDraft'
import { proposeTicketUpdate } from './proposals/proposeTicketUpdate'
import { browseRepoTree } from './repositories/browseRepoTree'
import { gitLogForPath } from './repositories/gitLogForPath'
import { readRepoFile } from './repositories/readRepoFile'
import { searchRepoCode } from './repositories/searchRepoCode'
import { semanticSearch } from './semanticSearch'
import type { Tool } from './tool'

/**
 * Opens both sets, so these are the tools that a model reads first. The test of the sets counts on
 * there being eight.
 */
const readTools = [
  listTickets,
  getTicket,
  refreshTicketFromJira,
  searchTickets,
  searchGitLabCommits,
  listCommitsForTicket,
  listGitLabProjects,
  summarizeSprintCommits,
]

/**
 * Holds more than lookups: its last three tools write proposals, and both kinds of conversation
 * get them.
 */
const knowledgeTools = [
  searchConfluenceDocs,
  getConfluenceDoc,
  queryTeamAnalytics,
  getTicketHistory,
  getTicketTruth,
  queryTicketFlow,
  getPersonActivity,
  getCommitChangedFiles,
  getCommitDiff,
  queryFileChurn,
  searchJiraLive,
  listMergeRequestsForTicket,
  searchMergeRequests,
  semanticSearch,
  proposeTicketUpdate,
  proposeComment,
  proposeDocDraft,
]

/** What the workspace's assistant can do. Models prefer what they read first. */
export const workspaceTools: Tool[] = [...readTools, ...knowledgeTools, updateWorkspaceNotes]

/**
 * The six tools between the shared lists are for brainstorms only. `updateSessionNotes` stands
 * here where the workspace has `updateWorkspaceNotes`. The type asks for a `BrainstormTurn`, so a
 * registry of these tools has to be built with one.
 */
export const brainstormTools: Tool<BrainstormTurn>[] = [
  ...readTools,
  updateSessionNotes,
  proposeTicketDraft,
  searchRepoCode,
  browseRepoTree,
  gitLogForPath,
  readRepoFile,
  ...knowledgeTools,
]
