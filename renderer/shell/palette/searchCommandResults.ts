import type { ConfluenceDocument, DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { searchDocs } from '../../work/docs/model/searchDocs'
import type { ViewId } from '../views'
import {
  askAgentResult,
  type CommandResult,
  docResult,
  matchedDocResult,
  ticketResult,
  viewResults,
} from './commandResults'

export interface CommandSources {
  actions: readonly CommandResult[]
  docs: readonly DocSummary[]
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  tickets: readonly Ticket[]
  /** The views that can be opened. */
  views: readonly ViewId[]
}

interface SearchInput extends CommandSources {
  query: string
  /** What the back end found; without an answer of it the page searches by itself. */
  foundDocs?: readonly DocSearchResult[]
}

/** Before anything is typed. Brainstorm, the last view, has to be asked for. */
const UNASKED = { views: 7, tickets: 4, docs: 4, all: 14 }
const MATCHED = { tickets: 8, docs: 8, all: 11 }

/** Everything that can be done or opened from the palette, in the order of the arrow keys. */
export function searchCommandResults({ query, foundDocs, ...sources }: SearchInput): CommandResult[] {
  const { actions, documentsById, tickets } = sources
  const question = query.trim()
  const offered = ({ id }: { id: ViewId }) => sources.views.includes(id)
  const docs = sources.views.includes('docs') ? sources.docs : []

  if (!question) {
    return [
      ...actions,
      ...viewResults.slice(0, UNASKED.views).filter(offered),
      ...tickets.slice(0, UNASKED.tickets).map(ticketResult),
      ...docs.slice(0, UNASKED.docs).map(doc => docResult(doc, 'Recent doc')),
    ].slice(0, UNASKED.all)
  }

  const matches = ({ title, subtitle }: CommandResult) => includesText(`${title} ${subtitle}`, question)
  const matchedDocs = docs.length > 0 ? (foundDocs ?? searchDocs({ docs, documentsById, query })) : []
  const found = [
    ...actions.filter(matches),
    ...findTickets(tickets, question).map(ticketResult),
    ...matchedDocs.slice(0, MATCHED.docs).map(matchedDocResult),
    ...viewResults.filter(offered).filter(matches),
  ].slice(0, MATCHED.all)
  return [...found, askAgentResult(question)]
}

export function includesText(text: string, query: string): boolean {
  return text.toLowerCase().includes(query.toLowerCase())
}

function textOf({ key, title, description, labels }: Ticket): string {
  return [key, title, description.body, ...labels].join(' ')
}

/** The ticket with that very key comes first, then those whose keys begin so, then the others. */
function findTickets(tickets: readonly Ticket[], question: string): Ticket[] {
  const wanted = question.toLowerCase()
  const most = MATCHED.tickets
  const begins = firstMatches(tickets, most, ({ key }) => key.toLowerCase().startsWith(wanted))
  return [
    ...new Set([
      ...firstMatches(tickets, 1, ({ key }) => key.toLowerCase() === wanted),
      ...begins,
      ...firstMatches(tickets, most, ticket => includesText(textOf(ticket), question)),
    ]),
  ].slice(0, most)
}

/** Stops as soon as there are enough: a workspace holds thousands of tickets, and each is a long text. */
function firstMatches<Item>(items: readonly Item[], most: number, matches: (item: Item) => boolean): Item[] {
  const found: Item[] = []
  for (const item of items) {
    if (found.length === most) break
    if (matches(item)) found.push(item)
  }
  return found
}
