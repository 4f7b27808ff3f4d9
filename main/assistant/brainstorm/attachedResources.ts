import type { BrainstormResource } from '../../../shared/assistant/brainstorm'
import { getConfluenceDocumentFromDb } from '../../store/confluence/confluenceDocs'
import { findTicketInScope } from '../../store/jira/ticketQueries'
import { jiraScope } from '../context/agentContext'
import { snippetFrom } from '../semantic/foundItems'

const ATTACHMENT_SNIPPET_CHARS = 500

/** What the session is about, with the first words of its tickets and pages. */
export function buildAttachedResourcesSection(resources: readonly BrainstormResource[]): string {
  if (!resources.length) return 'No repos, boards, docs, or tickets are attached to this session yet.'
  const lines = resources.flatMap(resource => [
    `- [${resource.resourceType}] ${resource.label}`,
    ...buildResourceSnapshot(resource).map(line => `  ${line}`),
  ])
  return ['Resources attached to this session:', ...lines].join('\n')
}

/** The first words of a resource. There are none for what isn't stored, or was attached in another workspace. */
function buildResourceSnapshot({ resourceType, resourceId }: BrainstormResource): string[] {
  const scope = jiraScope()
  if (resourceType === 'ticket') {
    const ticket = findTicketInScope(scope, resourceId)
    if (!ticket) return []
    const { key, title, status, priority, description } = ticket
    const state = priority ? `${status.name}, ${priority}` : status.name
    return [`${key}: ${title} [${state}]`, snippet(description.body)].filter(Boolean)
  }
  if (resourceType === 'confluence_doc' && resourceId.startsWith(`${scope.connectionId}:`))
    return [snippet(getConfluenceDocumentFromDb(resourceId)?.body.body ?? '')].filter(Boolean)
  return []
}

const snippet = (text: string) => snippetFrom(text, ATTACHMENT_SNIPPET_CHARS) ?? ''
