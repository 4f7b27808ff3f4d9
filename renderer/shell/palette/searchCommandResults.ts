import type { ConfluenceDocument, DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { searchDocs } from '../../work/docs/model/searchDocs'
import type { ViewId } from '../views'
import {
  askAgentResult,
  type CommandResult,
  docResult,
  matchedDocResult,
  namedFirst,
  ticketResult,
  viewResults,
} from './commandResults'

export interface CommandSources {
  actions: readonly CommandResult[]
  docs: readonly DocSummary[]
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  /** The tickets of the shown space. */
  tickets: readonly Ticket[]
  /** The tickets of all spaces. Those of other spaces are only found by their whole key. */
  workspaceTickets?: readonly Ticket[]
  /** The views that can be opened. */
  views: readonly ViewId[]
}

interface SearchInput extends CommandSources {
  query: string
  /** What the back end found; without an answer of it the page searches by itself. */
  foundDocs?: readonly DocSearchResult[]
}

/** How many results there are at most before anything is typed. The last view, Brainstorm, isn't among them. */
const UNASKED = { views: 7, tickets: 4, docs: 4, all: 14 }
/** How many there are at most for what was typed. */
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

  const wanted = question.toLowerCase()
  const matches = ({ title, subtitle }: CommandResult) => includesText(`${title} ${subtitle}`, question)
  /** Marks a result whose whole name was typed. */
  const named = (result: CommandResult): CommandResult =>
    result.title.toLowerCase() === wanted ? { ...result, isNamed: true } : result
  const matchedDocs = docs.length > 0 ? (foundDocs ?? searchDocs({ docs, documentsById, query })) : []
  const groups = [
    actions.filter(matches).map(named),
    findTickets(sources, wanted).map(ticketResult),
    sortByName(matchedDocs, ({ doc }) => doc.title, wanted)
      .slice(0, MATCHED.docs)
      .map(found => named(matchedDocResult(found))),
    sortByName(viewResults.filter(offered).filter(matches), ({ title }) => title, wanted).map(named),
  ]
  const found = namedFirst(groups, group => group).flat()
  return [...found.slice(0, MATCHED.all), askAgentResult(question)]
}

export function includesText(text: string, query: string): boolean {
  return text.toLowerCase().includes(query.toLowerCase())
}

function textOf({ key, title, description, labels }: Ticket): string {
  return [key, title, description.body, ...labels].join(' ')
}

/** Puts first what is called as wanted, then what begins so, then the others in the order in which they came. */
function sortByName<Item>(items: readonly Item[], nameOf: (item: Item) => string, wanted: string): Item[] {
  const rank = (item: Item) => {
    const name = nameOf(item).toLowerCase()
    return name === wanted ? 0 : name.startsWith(wanted) ? 1 : 2
  }
  return items.toSorted((one, other) => rank(one) - rank(other))
}

/** Finds tickets by the whole key first, then by the title, its beginning, the key's beginning, and the text. */
function findTickets(
  { tickets, workspaceTickets = tickets }: Pick<CommandSources, 'tickets' | 'workspaceTickets'>,
  wanted: string,
): Ticket[] {
  const most = MATCHED.tickets
  const found = new Set(firstMatches(workspaceTickets, 1, ({ key }) => key.toLowerCase() === wanted))
  const tests: ((ticket: Ticket) => boolean)[] = [
    ({ title }) => title.toLowerCase() === wanted,
    ({ title }) => title.toLowerCase().startsWith(wanted),
    ({ key }) => key.toLowerCase().startsWith(wanted),
    ticket => includesText(textOf(ticket), wanted),
  ]
  for (const matches of tests) {
    const others = (ticket: Ticket) => !found.has(ticket) && matches(ticket)
    for (const ticket of firstMatches(tickets, most - found.size, others)) found.add(ticket)
  }
  return [...found]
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
