/*
 * Plays the model in a brainstorm: it either looks around and asks back, or drafts two tickets. It
 * keeps no state between calls. Each call reads from the talk which tools have been asked for and
 * what they found, and returns the next tool calls or, when none are left, the closing words. The
 * order of the checks is therefore the order of the work.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { describeWork } from './draftDescription'
import { brainstormTalk, firstSentence, foundBy, look, say, type Talk, wasAsked } from './talk'

interface Search {
  results: { type: string; key: string; title: string }[]
}
interface CodeSearch {
  repo: string
  matches: { path: string }[]
}
interface Docs {
  results: { id: string; title: string }[]
}
interface Doc {
  title: string
  body: string
}

/**
 * The verb has to come before the noun on the same line: "Make tickets of it" and "write it up"
 * fit, "Could the crew scan phones?" does not.
 */
const WANTS_TICKETS = /\b(make|create|draft|write|propose|turn)\b.*\b(tickets?|drafts?|up)\b/i

/** Gathers what there is about the idea, then makes two tickets of it once somebody asks for tickets. */
export function brainstorm(asked: ChatBody): Spoken | string | undefined {
  const talk = brainstormTalk(asked)
  if (!talk) return undefined
  return WANTS_TICKETS.test(talk.question) ? draftTickets(talk) : explore(talk)
}

const HOW_TO_SEE = `## Context
The first version runs on one route. After two weeks we decide whether the others get it, and we want to decide by numbers.

## Proposed approach
1. Count for a week how it is now: calls to support, minutes at the pier, bookings that are given up
2. Count the same while the first version runs
3. Ask five passengers and two of the crew what annoyed them

## Acceptance criteria
- Both weeks stand side by side on one page that everybody can read
- Nothing that is counted says who somebody is
- There is a date on which we decide`

const topicOf = ({ system }: Talk) => /^Brainstorm session: (.*)$/m.exec(system)?.[1] ?? 'The idea'
/**
 * Reads the labels from lines such as "- [confluence_doc] Refund rules". The type goes into the
 * pattern as it is.
 */
const attached = ({ system }: Talk, type: string) =>
  [...system.matchAll(new RegExp(`^- \\[${type}\\] (.*)$`, 'gm'))].map(([, label = '']) => label)
/**
 * Without that heading the notes are an empty text, not undefined.
 */
const notesOf = ({ system }: Talk) => system.split('## Working context so far\n\n')[1] ?? ''

function explore(talk: Talk): Spoken | string {
  const topic = topicOf(talk)
  const [page] = attached(talk, 'confluence_doc')
  // Takes the longest word of at least four letters, or the whole topic if there is none.
  // "Boarding without paper" gives "Boarding", which the code search below shortens to "boardi".
  const word = topic.match(/\p{L}{4,}/gu)?.sort((a, b) => b.length - a.length)[0] ?? topic
  // All searches go out in one round, and the semantic one is always among them, so checking for
  // it covers the others. Code and documents are searched only if something of the kind is
  // attached.
  if (!wasAsked(talk, 'semantic_search'))
    return look(
      { name: 'semantic_search', arguments: { query: `${topic} ${talk.question.slice(0, 200)}`, limit: 6 } },
      ...(attached(talk, 'gitlab_project').length
        ? [{ name: 'search_repo_code', arguments: { query: word.toLowerCase().slice(0, 6), limit: 5 } }]
        : []),
      ...(page ? [{ name: 'search_confluence_docs', arguments: { query: page, limit: 1 } }] : []),
    )
  const [doc] = foundBy<Docs>(talk, 'search_confluence_docs').flatMap(({ results }) => results)
  // Reading the page needs the id that the search returned, so it takes a round of its own.
  if (doc && !wasAsked(talk, 'get_confluence_doc'))
    return look({ name: 'get_confluence_doc', arguments: { docId: doc.id } })

  const related = foundBy<Search>(talk, 'semantic_search').flatMap(({ results }) => results)
  const tickets = related.filter(({ type }) => type === 'ticket').slice(0, 3)
  // A file can be found more than once; the set below drops repeats before two are kept.
  const files = foundBy<CodeSearch[]>(talk, 'search_repo_code')
    .flat()
    .flatMap(({ repo, matches }) => matches.map(({ path }) => `\`${path}\` in ${repo}`))
  const [read] = foundBy<Doc>(talk, 'get_confluence_doc')
  const findings = [
    ...tickets.map(({ key, title }) => `- ${key} is close to it: ${title}`),
    ...[...new Set(files)].slice(0, 2).map(file => `- The code for it lies in ${file}`),
    ...(read ? [`- "${read.title}" says: ${firstSentence(read.body.replaceAll(/[#*|>]/g, ''))}`] : []),
  ]
  // Notes are written even when nothing was found. Once they have been asked for, the next call
  // gets past this point to the answer.
  if (!wasAsked(talk, 'update_context_notes'))
    return look({
      name: 'update_context_notes',
      arguments: {
        markdown: [
          `# ${topic}`,
          '## Asked for',
          firstSentence(talk.question),
          '## Found',
          ...(findings.length ? findings : ['- Nothing like it exists yet']),
          '## Open',
          '- Which route tries it first?',
        ].join('\n\n'),
      },
    })
  return say(
    findings.length ? 'I have looked around before saying anything:' : 'There is nothing like it here yet.',
    '',
    ...findings,
    '',
    'I would split it in two: **the smallest version that helps somebody**, on one route, and **a way to see whether it does**. Two things I would like to know first:',
    '',
    '1. Who feels it most today: passengers, the crew, or support?',
    '2. Which route may try it first?',
    '',
    'Say "make tickets of it" when it sounds right.',
  )
}

function draftTickets(talk: Talk): Spoken | string {
  const topic = topicOf(talk)
  if (!wasAsked(talk, 'semantic_search'))
    return look({ name: 'semantic_search', arguments: { query: topic, sources: ['tickets'], limit: 5 } })
  // Only the first hit is mentioned. If there is none, the draft gets no context.
  const [related] = foundBy<Search>(talk, 'semantic_search').flatMap(({ results }) => results)
  const drafts = [
    {
      title: `${topic}: a first version on one route`,
      descriptionMarkdown: describeWork(`${topic}: a first version on one route`, {
        about: notesOf(talk),
        context: related && `${related.key} touches the same place.`,
      }),
      issueType: 'Story',
    },
    {
      title: `${topic}: see whether it helps`,
      descriptionMarkdown: HOW_TO_SEE,
      issueType: 'Task',
    },
  ]
  // The titles depend on the topic alone, so the closing list names the same drafts that an
  // earlier call proposed.
  const titles = drafts.map(({ title }) => title)
  // Both drafts and the new notes go out together. The old notes are cut to 12,000 characters
  // before the titles are added, so the titles are never cut off.
  if (!wasAsked(talk, 'propose_ticket_draft'))
    return look(
      ...drafts.map(draft => ({
        name: 'propose_ticket_draft',
        arguments: { ...draft, priorityName: 'Medium', labels: ['from brainstorm'] },
      })),
      {
        name: 'update_context_notes',
        arguments: {
          markdown: `${notesOf(talk).replace(' No notes yet.', '').slice(0, 12_000)}\n\n## Drafted\n\n${titles.map(title => `- ${title}`).join('\n')}`,
        },
      },
    )
  return say(
    'Two drafts wait in the sidebar:',
    '',
    ...titles.map((title, place) => `${place + 1}. **${title}**`),
    '',
    'Neither is in Jira yet. Read them, change what you like, and choose "Create in Jira".',
  )
}
