/*
 * Asks a model for a ticket description and hands the cleaned markdown back to the caller. The
 * Jira connection, the gateway key and the project are checked first, in this order, and each
 * failure tells the user what to do next. Then a model is chosen, and the prompt is put together
 * from the project, its mirrored tickets and the user's input. The ticket itself is left alone,
 * but the choice of a model may be kept for the workspace.
 */
import { suggestModel } from '../../../shared/assistant/openrouter'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraDraftTicketDescriptionInput } from '../../../shared/jira/jiraTickets'
import { createOpenRouterChatCompletion } from '../../gateway/chat'
import { requireGatewayKey } from '../../gateway/gatewayKey'
import { listOpenRouterModels } from '../../gateway/models'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import { listTicketsForScope } from '../../store/jira/ticketQueries'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getChosenModelId, keepFirstModel } from '../../store/workspaces/preferences'
import { normalizeDraftedTicketDescription } from './normalizeDraftedTicketDescription'

const RECENT_TICKETS = 12
const MAX_TOKENS = 900

const INSTRUCTION =
  'You draft and revise concise Jira ticket descriptions for product and engineering teams. Return markdown only. Do not wrap the answer in code fences. Use this structure exactly: Context, Proposed approach, Acceptance criteria. Make reasonable assumptions explicit and keep the ticket actionable.'

/** A description for a new ticket, or a revision of the one that is there. It isn't stored. */
export async function draftTicketDescription(
  input: JiraDraftTicketDescriptionInput,
): Promise<{ description: string }> {
  const jira = findConnectionForActiveWorkspace('jira')
  if (jira?.status !== 'connected') throw new Error('Connect Jira before drafting a ticket.')
  const apiKey = await requireGatewayKey('Connect OpenRouter before drafting ticket details.')
  // Looked up among the mirrored projects of this connection, so an id from another connection, or
  // one not synced yet, is refused before the gateway is asked.
  const project = listProjectsFromDb(jira.id).find(({ id }) => id === input.projectId)
  if (!project) throw new Error('Select a synced Jira project before drafting ticket details.')
  const { message } = await createOpenRouterChatCompletion(apiKey, {
    model: await chooseModel(apiKey),
    maxTokens: MAX_TOKENS,
    messages: [
      { role: 'system', content: INSTRUCTION },
      { role: 'user', content: describeTask(input, project, listRecentTickets(jira.id, project.id)) },
    ],
  })
  // A message without content becomes an empty text, which the normalizing step refuses with an
  // error. The caller therefore gets a description with text in it or a failure, not an empty
  // draft.
  return { description: normalizeDraftedTicketDescription(message.content ?? '') }
}

/**
 * Prefers the workspace's chosen model and fetches the gateway's list just when there is none,
 * which saves a request. The list may yield no suggestion either, and then the user has to select
 * a model.
 */
async function chooseModel(apiKey: string): Promise<string> {
  const workspaceId = getActiveWorkspaceId()
  const model = getChosenModelId(workspaceId) || suggestModel(await listOpenRouterModels(apiKey))?.id
  if (!model) throw new Error('Select an OpenRouter model before drafting ticket details.')
  // Runs on every draft, also when the model was chosen before. A choice already stored stays as
  // it is: with "demo/plain:batch" stored, "demo/plain" is asked and the stored id doesn't change.
  keepFirstModel(workspaceId, model)
  return model
}

/**
 * Gives the model a feel for the project's tickets. With none mirrored, a line says so, since the
 * heading above the list is written in either case.
 */
function listRecentTickets(connectionId: string, projectId: string): string[] {
  const tickets = listTicketsForScope({ connectionId, projectId }, { limit: RECENT_TICKETS })
  return tickets.length
    ? tickets.map(({ key, status, title }) => `- ${key} [${status.name}] ${title}`)
    : ['- No recent cached tickets available.']
}

function describeTask(
  { title, currentDescription = '', steeringInstruction }: JiraDraftTicketDescriptionInput,
  project: Project,
  recentTickets: readonly string[],
): string {
  // The empty string at the end becomes a blank line between the context and the task once all is
  // joined.
  const context = [
    `Project: ${project.key} — ${project.name}`,
    `Ticket title: ${title}`,
    'Recent project context:',
    ...recentTickets,
    '',
  ]
  // A revision needs both feedback and a description that isn't blank. If either is missing, the
  // other is dropped: "Old" with empty feedback gives a fresh draft from the title, and "Old"
  // doesn't reach the model.
  const task =
    steeringInstruction && currentDescription.trim()
      ? [
          'Current ticket description:',
          currentDescription,
          '',
          'User steering feedback:',
          steeringInstruction,
          '',
          'Revise the current ticket description to incorporate the feedback. Preserve useful existing detail, remove contradictions, and return the full revised description.',
        ]
      : ['Draft the Jira description from the title and project context.']
  return [...context, ...task].join('\n')
}
