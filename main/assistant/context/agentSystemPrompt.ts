/*
 * Writes the assistant's system prompt from a context that has already been resolved. Standing
 * guidance comes first, then how fresh the data is, then the scope with its project, sprint and
 * number of tickets. The ending depends on the context: a focus ticket is described in detail, and
 * without one a digest of the scope takes its place.
 */
import { requireActiveWorkspace } from '../../store/workspaces/activeWorkspace'
import type { AgentContext } from './agentContext'
import { describeUser } from './describeUser'
import { buildFocusTicketSection } from './focusTicket'
import { buildFreshnessLine } from './freshness'
import { describeToday } from './promptDate'
import { buildScopeDigest } from './scopeDigest'
import { SHARED_GUIDANCE } from './sharedGuidance'

/**
 * The last entry promises that nothing the assistant does writes to Jira or Confluence. A tool
 * that wrote there directly would make it untrue, so the two have to change together.
 */
const GUIDANCE = [
  'Jira tickets come from a local cache: `list_tickets` and `search_tickets` find them, `get_ticket` reads one, and `refresh_ticket_from_jira` brings one up to date. For anything outside the cache, `search_jira_live` runs raw JQL against Jira.',
  'When GitLab is connected, search cached commits with `search_gitlab_commits`, list what belongs to a ticket with `list_commits_for_ticket` and `list_mrs_for_ticket`, see what a commit changed with `get_commit_changed_files` and `get_commit_diff`, and find hotspots with `query_file_churn`.',
  'You can search cached Confluence docs and read their contents.',
  'Answer analytical questions from data, never from impressions: `query_team_analytics` counts commits and tickets for each person over a window, `query_ticket_flow` tells cycle times, throughput and stuck tickets, `get_ticket_history` says who moved a ticket when, `get_ticket_truth` compares its status with its code, and `get_person_activity` joins what one person did in Jira and GitLab through linked identities.',
  'Use `semantic_search` to find related tickets, docs and commits by meaning when the wording differs: always before you draft a new ticket, and whenever a keyword search finds nothing.',
  'Use tools to inspect tickets before giving recommendations. Cite ticket keys when referencing work items.',
  'For questions about GitLab activity in a sprint, call `summarize_sprint_gitlab_commits`; commits seldom name their sprint, so do not search for it.',
  'To suggest a change, use `propose_ticket_update` for a rewritten description, `propose_comment` for a comment, or `propose_doc_draft` for a new Confluence page. Each saves a PENDING proposal, which a person reviews in QuartzMill and applies or dismisses. Nothing you do writes to Jira or Confluence, so never claim that a change was made: say that it awaits review.',
]

/**
 * The date line and the freshness line share one moment, so they can't disagree around midnight.
 * Passing it in gives a repeatable prompt.
 */
export function buildAgentSystemPrompt(context: AgentContext, now = new Date()): string {
  const { scopeLabel, project, sprint, focusTicket, ticketCount } = context
  // Parts that may be missing are spread from arrays, so they leave no blank line behind: a sprint
  // without a goal adds one line, one with a goal adds two. The empty strings are the intended
  // blank lines.
  return [
    "You are QuartzMill's assistant for product and engineering work.",
    describeToday(now),
    `Active QuartzMill workspace: ${requireActiveWorkspace().name}`,
    ...describeUser(),
    ...GUIDANCE,
    ...SHARED_GUIDANCE,
    '',
    buildFreshnessLine(now),
    '',
    `Current scope: ${scopeLabel}`,
    ...(project ? [`Project: ${project.key} — ${project.name}`] : []),
    ...(sprint ? [`Sprint: ${sprint.name} (${sprint.state})`] : []),
    ...(sprint?.goal ? [`Sprint goal: ${sprint.goal}`] : []),
    `Tickets in scope: ${ticketCount}`,
    ...(focusTicket ? buildFocusTicketSection(focusTicket) : buildScopeDigest(context)),
  ].join('\n')
}
