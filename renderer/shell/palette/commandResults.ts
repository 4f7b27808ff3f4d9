/*
 * Defines what one row of the palette is and builds such rows from views, tickets, documents and a
 * typed question. Each result carries a run function that receives the app's actions only when it
 * is called, so lists can be built and compared without them. Marking a result as named is left to
 * the search; here the mark only decides which groups come first.
 */
import type { LucideIcon } from 'lucide-react'
import type { DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { AppActions } from '../actions'
import { viewItems } from '../views'

export interface CommandResult {
  /**
   * Decides under which heading a result stands and which icon it gets if it brings none.
   */
  kind: 'action' | 'ask' | 'view' | 'ticket' | 'doc'
  id: string
  title: string
  /** The title begins with it. */
  ticketKey?: string
  /** How far a ticket has come. */
  status?: Ticket['status']['category']
  /** A view's own, as in the navigation. */
  icon?: LucideIcon
  subtitle: string
  /** Whether its whole name was typed. */
  isNamed?: boolean
  /** What choosing it does. */
  run: (actions: AppActions) => unknown
}

/** Puts those groups first that hold something whose whole name was typed. */
export function namedFirst<Group>(
  groups: readonly Group[],
  resultsOf: (group: Group) => readonly CommandResult[],
): Group[] {
  // Gives 1 or 0, sorted downwards. The sort is stable, so Tickets, Docs and Views with a named
  // document and a named view become Docs, Views, Tickets.
  const holdsNamed = (group: Group) => Number(resultsOf(group).some(({ isNamed }) => isNamed))
  return groups.toSorted((one, other) => holdsNamed(other) - holdsNamed(one))
}

/**
 * Built once when the module loads, in the order of the navigation items, which the search relies
 * on when it takes the first few.
 */
export const viewResults = viewItems.map(({ id, label, command, icon }) => ({
  kind: 'view' as const,
  id,
  title: label,
  subtitle: command,
  icon,
  run: ({ showView }: AppActions) => showView(id),
}))

export function ticketResult({ id, key, title, status, assignee }: Ticket): CommandResult {
  return {
    kind: 'ticket',
    id,
    title: `${key} ${title}`,
    ticketKey: key,
    status: status.category,
    subtitle: assignee ? `${status.name} · ${assignee.displayName}` : status.name,
    run: ({ openTicketDetail }) => openTicketDetail(id),
  }
}

export function docResult({ id, title, spaceId }: DocSummary, reason: string): CommandResult {
  return {
    kind: 'doc',
    id,
    title,
    subtitle: `${spaceId} · ${reason}`,
    run: ({ openRelatedDoc }) => openRelatedDoc(id),
  }
}

export function matchedDocResult({ doc, match }: DocSearchResult): CommandResult {
  return docResult(doc, `Matched ${match}`)
}

/**
 * The id is fixed, so a list can hold only one such result without clashing keys.
 */
export function askAgentResult(question: string): CommandResult {
  return {
    kind: 'ask',
    id: 'ask-agent',
    title: `Ask: ${question}`,
    subtitle: 'Send this question to the assistant',
    run: ({ askAgent }) => askAgent({ prompt: question, send: true }),
  }
}
