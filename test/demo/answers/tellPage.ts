/*
 * Settles first which page is meant, since everything else hangs on its exact title. Then it takes
 * three passes: search for the page and for related work together, fetch the page by the id found,
 * and print one point per part.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { pages } from '../pages'
import { assistantTalk, firstSentence, foundBy, look, say, type Talk, wasAsked } from './talk'

interface Search {
  results: { type: string; key: string; title: string }[]
}

const MOST_POINTS = 5

/** The title of the page that the question names: one of the company's, or one that was found for it. */
function titleIn(talk: Talk): string | undefined {
  const [, quoted] = /^Summarize the Confluence doc "(.+)" and/.exec(talk.question) ?? []
  if (quoted) return quoted
  // Hits come in here when findAnything has already searched for this question: a page it turned
  // up can then be recognised by its title on the next pass.
  const found = foundBy<Search>(talk, 'semantic_search').flatMap(({ results }) => results)
  const titles = [...pages, ...found.filter(({ type }) => type === 'doc')].map(({ title }) => title)
  const question = talk.question.toLowerCase()
  // The longest title wins, so that "Release checklist" is not taken for a page called "Release".
  return titles.filter(title => question.includes(title.toLowerCase())).sort((a, b) => b.length - a.length)[0]
}

/** What a part of a page begins with. A table makes no sentence. */
function firstPoint(part: string): string {
  const line = part.split('\n').find(text => !/^([#|]|\s*$)/.test(text)) ?? ''
  // Strips list marks and emphasis before looking for the end of the sentence: "- [x] **Book** the
  // pier. Then wait." becomes "Book the pier."
  return firstSentence(line.replace(/^(- (\[.\] )?|\d+\. )/, '').replaceAll(/[*_>]/g, ''))
}

/** Sums a page up by the first sentence of each of its parts. */
export function tellPage(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  const title = talk && titleIn(talk)
  if (!title) return undefined
  if (!wasAsked(talk, 'search_confluence_docs'))
    return look(
      { name: 'search_confluence_docs', arguments: { query: title, limit: 3 } },
      { name: 'semantic_search', arguments: { query: title, sources: ['tickets', 'commits'], limit: 6 } },
    )
  const docs = foundBy<{ results: { id: string; title: string }[] }>(talk, 'search_confluence_docs')
  const doc = docs.flatMap(({ results }) => results).find(found => found.title === title)
  if (!doc) return say(`I can't find "${title}" among the pages.`)
  if (!wasAsked(talk, 'get_confluence_doc'))
    return look({ name: 'get_confluence_doc', arguments: { docId: doc.id } })
  const [read] = foundBy<{ body: string }>(talk, 'get_confluence_doc')
  // Splits before each line that starts with #, so a heading stays with its text. Parts that yield
  // no sentence are dropped below.
  const points = (read?.body ?? '')
    .split(/\n(?=#)/)
    .map(firstPoint)
    .filter(Boolean)
  const related = foundBy<Search>(talk, 'semantic_search').flatMap(({ results }) => results)
  return say(
    `**${title}** in short:`,
    '',
    ...points.slice(0, MOST_POINTS).map(point => `- ${point}`),
    ...(related.length
      ? ['', '**Related work**', ...related.map(({ key, title: name }) => `- ${key} ${name}`)]
      : []),
  )
}
