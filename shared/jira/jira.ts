/*
 * Sets out what the page and the back end may say to each other about Jira. Each request binds a
 * channel name and a bridge method to the schema of its input and of its reply, and
 * `BridgeMethods` can derive the page's typed methods from such a table. Where an entry passes no
 * function of its own, the method's first argument travels as the input record; the others build
 * that record from plain arguments. Sync progress goes the opposite way, as an event that the back
 * end pushes.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { connectionSummarySchema } from '../connections/connections'
import { noInput } from '../noInput'
import { pastedKeySchema } from '../pastedKey'
import { pushedEvent, request } from '../request'
import { truthValue } from '../truthValue'
import { boardColumnSchema, boardSchema, projectSchema, sprintSchema } from './jiraProjects'
import { jiraSyncInputSchema, jiraSyncProgressSchema, jiraSyncResultSchema } from './jiraSync'
import {
  addCommentInputSchema,
  commentSchema,
  jiraCreateTicketInputSchema,
  jiraDraftTicketDescriptionInputSchema,
  jiraDraftTicketDescriptionResultSchema,
  jiraRankTicketInputSchema,
  jiraUpdateTicketInputSchema,
  listCommentsInputSchema,
  listTicketsInputSchema,
  ticketEditMetadataSchema,
  ticketSchema,
} from './jiraTickets'

/**
 * Only the token is tidied: its blanks go before its length is checked, so "abcd efg" counts as
 * seven characters and falls short of eight. The email is matched as it was sent, so a blank at
 * its end makes it fail.
 */
export const jiraConnectInputSchema = z.object({
  site: z.string().check(characters(3)),
  email: z.email(),
  apiToken: pastedKeySchema,
})
export type JiraConnectInput = z.output<typeof jiraConnectInputSchema>

/** Every project that is not named is no longer selected. */
export const setSelectedProjectsInputSchema = z.object({ projectIds: z.string().array() })

/**
 * Lets the page pass a bare id: "QM-1" becomes `{ ticketId: 'QM-1' }`. The entries that use it
 * share `listCommentsInputSchema`, so the key here must stay the one which that schema names.
 */
const byTicketId = (ticketId: string) => ({ ticketId })

/**
 * The input schema decides how a method is called. With `noInput` it takes no argument; `jiraSync`
 * and `jiraListTickets` may be called without one, since their schemas turn undefined into an
 * empty record; `jiraUpdateTicket` demands its record. Replies differ in shape too: updating or
 * creating a ticket answers with one ticket, ranking with a list of tickets, and adding a comment
 * with a list of comments.
 */
export const jiraRequests = {
  jiraConnect: request('jira:connect', 'connectJira', jiraConnectInputSchema, connectionSummarySchema),
  jiraDisconnect: request('jira:disconnect', 'disconnectJira', noInput, connectionSummarySchema.array()),
  jiraRefreshProjects: request('jira:refreshProjects', 'refreshJiraProjects', noInput, projectSchema.array()),
  jiraListProjects: request('jira:listProjects', 'listJiraProjects', noInput, projectSchema.array()),
  jiraListSprints: request('jira:listSprints', 'listJiraSprints', noInput, sprintSchema.array()),
  jiraListBoards: request('jira:listBoards', 'listJiraBoards', noInput, boardSchema.array()),
  jiraListBoardColumns: request(
    'jira:listBoardColumns',
    'listJiraBoardColumns',
    noInput,
    boardColumnSchema.array(),
  ),
  jiraSetSelectedProjects: request(
    'jira:setSelectedProjects',
    'setSelectedJiraProjects',
    setSelectedProjectsInputSchema,
    projectSchema.array(),
    (projectIds: string[]) => ({ projectIds }),
  ),
  jiraSync: request('jira:sync', 'syncJira', jiraSyncInputSchema, jiraSyncResultSchema),
  jiraCancelSync: request('jira:cancelSync', 'cancelJiraSync', noInput, z.object({ cancelled: truthValue })),
  jiraListTickets: request(
    'jira:listTickets',
    'listJiraTickets',
    listTicketsInputSchema,
    ticketSchema.array(),
  ),
  jiraListComments: request(
    'jira:listComments',
    'listJiraComments',
    listCommentsInputSchema,
    commentSchema.array(),
    byTicketId,
  ),
  jiraRefreshComments: request(
    'jira:refreshComments',
    'refreshJiraComments',
    listCommentsInputSchema,
    commentSchema.array(),
    byTicketId,
  ),
  jiraAddComment: request(
    'jira:addComment',
    'addJiraComment',
    addCommentInputSchema,
    commentSchema.array(),
    (ticketId: string, body: string) => ({ ticketId, body }),
  ),
  jiraGetEditMetadata: request(
    'jira:getEditMetadata',
    'getJiraEditMetadata',
    listCommentsInputSchema,
    ticketEditMetadataSchema,
    byTicketId,
  ),
  jiraUpdateTicket: request(
    'jira:updateTicket',
    'updateJiraTicket',
    jiraUpdateTicketInputSchema,
    ticketSchema,
  ),
  jiraRankTicket: request(
    'jira:rankTicket',
    'rankJiraTicket',
    jiraRankTicketInputSchema,
    ticketSchema.array(),
  ),
  jiraDraftTicketDescription: request(
    'jira:draftTicketDescription',
    'draftJiraTicketDescription',
    jiraDraftTicketDescriptionInputSchema,
    jiraDraftTicketDescriptionResultSchema,
  ),
  jiraCreateTicket: request(
    'jira:createTicket',
    'createJiraTicket',
    jiraCreateTicketInputSchema,
    ticketSchema,
  ),
}

/**
 * Kept apart from the requests because an event has a payload but neither input nor reply. Its
 * bridge method takes a listener and returns a function, where a request's method returns a
 * promise.
 */
export const jiraEvents = {
  jiraSyncProgress: pushedEvent('jira:syncProgress', 'onJiraSyncProgress', jiraSyncProgressSchema),
}
