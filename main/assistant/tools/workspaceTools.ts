/*
 * Joins small groups of tools into one list of eleven, so that a tool added to a group takes its
 * place beside its kin.
 */
import { getConfluenceDoc } from './confluence/getConfluenceDoc'
import { searchConfluenceDocs } from './confluence/searchConfluenceDocs'
import { getTicket } from './jira/getTicket'
import { listTickets } from './jira/listTickets'
import { refreshTicketFromJira } from './jira/refreshTicketFromJira'
import { searchTickets } from './jira/searchTickets'
import { updateWorkspaceNotes } from './notes/updateWorkspaceNotes'
import { proposeComment } from './proposals/proposeComment'
import { proposeDocDraft } from './proposals/proposeDocDraft'
import { proposeTicketUpdate } from './proposals/proposeTicketUpdate'
import { semanticSearch } from './semanticSearch'
import type { Tool } from './tool'

/**
 * The spread keeps the order within a group, so moving an entry here also moves it for the model.
 */
const jiraTools = [listTickets, getTicket, refreshTicketFromJira, searchTickets]
const confluenceTools = [searchConfluenceDocs, getConfluenceDoc]
/**
 * These come after the tools that look things up.
 */
const proposalTools = [proposeTicketUpdate, proposeComment, proposeDocDraft]

/** What the workspace's assistant can do, in the order in which the model reads it. */
export const workspaceTools: Tool[] = [
  ...jiraTools,
  ...confluenceTools,
  semanticSearch,
  ...proposalTools,
  updateWorkspaceNotes,
]
