/*
 * Builds the system prompt for one turn of a brainstorm. It opens with the role, the day, the
 * workspace, the user and the session, goes on with fixed guidance, and ends with what the session
 * has gathered: its attached resources and its notes. The notes stand last and uncut, because they
 * carry findings from one turn to the next.
 */
import type { BrainstormResource, BrainstormSession } from '../../../shared/assistant/brainstorm'
import { requireActiveWorkspace } from '../../store/workspaces/activeWorkspace'
import type { AgentContext } from '../context/agentContext'
import { describeUser } from '../context/describeUser'
import { describeToday } from '../context/promptDate'
import { SHARED_GUIDANCE } from '../context/sharedGuidance'
import { buildAttachedResourcesSection } from './attachedResources'

/**
 * The tools are named in plain strings, which the compiler can't compare with the tools
 * themselves. Whoever renames a tool has to change its name here too, or the model is told to call
 * one that doesn't exist.
 */
const GUIDANCE = [
  'Jira tickets come from a local cache: `list_tickets` and `search_tickets` find them, `get_ticket` reads one, and `refresh_ticket_from_jira` brings one up to date. For anything beyond the cache, `search_jira_live` runs raw JQL against Jira.',
  'When GitLab is connected, search cached commits with `search_gitlab_commits`, list what belongs to a ticket with `list_commits_for_ticket` and `list_mrs_for_ticket`, read changes with `get_commit_diff`, and find hotspots with `query_file_churn`.',
  'Look into the repos attached to this session with `search_repo_code`, `browse_repo_tree`, `read_repo_file` and `git_log_for_path`, and into cached Confluence docs with `search_confluence_docs` and `get_confluence_doc`.',
  'Answer analytical questions (cycle time, throughput, who worked on what) with `query_team_analytics`, `query_ticket_flow`, `get_ticket_history` and `get_person_activity`.',
  'Before you propose a new ticket, look for duplicates and earlier work with `semantic_search`, which matches by meaning.',
  'Once an idea is well specified (a clear title, and a description with context, approach and acceptance criteria), save it with `propose_ticket_draft` as a local draft for review. Only the user writes to Jira, with the draft\'s "Create in Jira".',
  'Never claim that a real Jira ticket was created: a proposed draft exists only here.',
  'Suggest changes to existing work with `propose_ticket_update` (a new description), `propose_comment` or `propose_doc_draft` (a new Confluence page). Each only saves a PENDING proposal, which a person applies or dismisses: say that it awaits review.',
  'This session has a persistent context file, which the user sees in the sidebar. It keeps the conversation coherent from turn to turn.',
  'Call `update_context_notes` whenever something worth keeping turns up: requirements, findings, ticket ideas that take shape. Pass the complete new notes each time, organised under headings.',
]

/**
 * Works on the session and resources as they were read when the turn began. Notes that a tool
 * saves during the turn show up in the next turn's prompt.
 */
export function buildBrainstormSystemPrompt(
  { title, contextMarkdown }: BrainstormSession,
  { ticketCount }: AgentContext,
  resources: readonly BrainstormResource[],
): string {
  // Empty strings become blank lines between the sections, while describeUser adds no line at all
  // when the user is unknown. Notes of nothing but whitespace count as empty and give the
  // placeholder.
  return [
    "You are QuartzMill's assistant for brainstorming and specifying new Jira tickets. Work like a thorough product manager with an eye for detail: ask what is unclear, check what exists, and leave nothing vague.",
    describeToday(new Date()),
    `Active QuartzMill workspace: ${requireActiveWorkspace().name}`,
    ...describeUser(),
    `Brainstorm session: ${title}`,
    ...GUIDANCE,
    ...SHARED_GUIDANCE,
    '',
    `Tickets currently in the local cache: ${ticketCount}`,
    '',
    buildAttachedResourcesSection(resources),
    '',
    '## Working context so far',
    '',
    contextMarkdown.trim() || '(empty — nothing recorded yet)',
  ].join('\n')
}
