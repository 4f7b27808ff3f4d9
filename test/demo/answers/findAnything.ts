/*
 * Searches for the question as it stands, then once more for one word of it if that found nothing,
 * and lists what turned up by kind. Each step is a new request that reads the earlier tool calls
 * out of the messages, so no state is kept here.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { assistantTalk, foundBy, look, say, wasAsked } from './talk'

interface Search {
  results: { type: 'ticket' | 'doc' | 'commit'; key: string; title: string; snippet?: string }[]
}

const KINDS = { ticket: 'Tickets', doc: 'Pages', commit: 'Commits' }

/** Answers every other question with what the company has written about it. */
export function findAnything(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  if (!talk) return undefined
  if (!wasAsked(talk, 'semantic_search'))
    return look({ name: 'semantic_search', arguments: { query: talk.question.slice(0, 300), limit: 8 } })
  const found = foundBy<Search>(talk, 'semantic_search').flatMap(({ results }) => results)
  // The longest word counts as the topic, and the earliest of equals, as the sort is stable. The
  // check for one result below lets the second search happen once: after it there are two.
  const [topic] = talk.question.match(/\p{L}{4,}/gu)?.sort((a, b) => b.length - a.length) ?? []
  // While nothing is embedded, all words have to be found together.
  if (!found.length && topic && talk.results.length === 1)
    return look({ name: 'semantic_search', arguments: { query: topic, limit: 8 } })
  if (!found.length) return say("I haven't found anything about that in tickets, pages or commits.")
  const kinds = Object.entries(KINDS).flatMap(([type, heading]) => {
    const items = found.filter(item => item.type === type)
    const lines = items.map(({ key, title }) => `- ${type === 'doc' ? title : `${key} ${title}`}`)
    return items.length ? ['', `**${heading}**`, ...lines] : []
  })
  return say(
    'This is what we have about it:',
    ...kinds,
    '',
    'Ask me about one of them, and I read it for you.',
  )
}
