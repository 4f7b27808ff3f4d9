import type { DocSearchResult, DocSummary } from '../../../shared/confluence'
import type { Ticket } from '../../../shared/jiraTickets'
import { type ViewId, viewItems } from '../views'

interface Result<Kind extends string, Id extends string = string> {
  kind: Kind
  id: Id
  title: string
  subtitle: string
}

export type ActionResult = Result<'action'>
export type AskResult = Result<'ask'> & { question: string }
export type CommandResult =
  ActionResult | AskResult | Result<'view', ViewId> | Result<'ticket'> | Result<'doc'>

const viewSubtitles: Record<ViewId, string> = {
  dashboard: 'Open work overview',
  board: 'Open workflow board',
  backlog: 'Open backlog and sprint report',
  docs: 'Open Confluence docs',
  code: 'Open repositories, commits, and files',
  analytics: 'Open team analytics',
  standup: 'Open standup runner',
  brainstorm: 'Open brainstorm sessions',
}

export const viewResults = viewItems.map(({ id, label }) => ({
  kind: 'view' as const,
  id,
  title: label,
  subtitle: viewSubtitles[id],
}))

export function ticketResult({ id, key, title, status, assignee }: Ticket): CommandResult {
  const subtitle = assignee ? `${status.name} · ${assignee.displayName}` : status.name
  return { kind: 'ticket', id, title: `${key} ${title}`, subtitle }
}

export function docResult(doc: DocSummary, reason: string): CommandResult {
  return { kind: 'doc', id: doc.id, title: doc.title, subtitle: `${doc.spaceId} · ${reason}` }
}

export function matchedDocResult({ doc, match }: DocSearchResult): CommandResult {
  return docResult(doc, `Matched ${match}`)
}

export function askAgentResult(question: string): AskResult {
  return {
    kind: 'ask',
    id: 'ask-agent',
    title: `Ask: ${question}`,
    subtitle: 'Send this question to the assistant',
    question,
  }
}
