import type { Ticket } from '../jira/jiraTickets'
import type { ConfluenceDocument, DocRelevanceResult, DocSummary } from './confluence'

/** Of a long description only the first words count. */
const DESCRIPTION_TERMS = 40

/** What of a ticket is looked for in the documents, in lower case. */
interface Wanted {
  key: string
  labels: string[]
  titleTerms: string[]
  descriptionTerms: string[]
}

interface RankInput {
  docs: readonly DocSummary[]
  /** The documents whose bodies are at hand, by id. */
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  ticket: Ticket | undefined
}

/** All the documents, those that have most in common with the ticket first. */
export function rankDocsForTicket({ docs, documentsById, ticket }: RankInput): DocRelevanceResult[] {
  const wanted = ticket && wantedOf(ticket)
  return docs
    .map(doc => ({ doc, score: wanted ? scoreDocForTicket(doc, documentsById[doc.id], wanted) : 0 }))
    .sort((one, other) => other.score - one.score)
}

function wantedOf({ key, labels, title, description }: Ticket): Wanted {
  return {
    key: key.toLowerCase(),
    labels: labels.map(label => label.toLowerCase()),
    titleTerms: tokenize(title),
    descriptionTerms: tokenize(description.body).slice(0, DESCRIPTION_TERMS),
  }
}

function scoreDocForTicket(
  doc: DocSummary,
  document: ConfluenceDocument | undefined,
  wanted: Wanted,
): number {
  const title = doc.title.toLowerCase()
  const space = doc.spaceId.toLowerCase()
  const body = document?.body.body.toLowerCase() ?? ''
  const points = (terms: string[], inTitle: number, inSpace: number, inBody: number) =>
    terms.reduce(
      (sum, term) =>
        sum +
        (title.includes(term) ? inTitle : 0) +
        (inSpace && space.includes(term) ? inSpace : 0) +
        (body.includes(term) ? inBody : 0),
      0,
    )
  return (
    points([wanted.key], 80, 0, 40) +
    points(wanted.labels, 16, 8, 6) +
    points(wanted.titleTerms, 8, 4, 3) +
    points(wanted.descriptionTerms, 2, 0, 1)
  )
}

/** The distinct words of three letters or more. */
function tokenize(text: string): string[] {
  const words = text.toLowerCase().split(/[^\p{L}\p{N}]+/u)
  return [...new Set(words.filter(({ length }) => length >= 3))]
}
