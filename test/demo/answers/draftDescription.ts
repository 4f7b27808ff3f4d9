/*
 * Builds a ticket description from fixed texts, chosen by words in the title. draftDescription
 * reads the title, any feedback and a related ticket out of the request and passes them to
 * describeWork, which lays them out under three headings. That function and criteriaFor both
 * choose through subjectOf, so the criteria for a bare title are the ones that its draft shows.
 */
import type { ChatBody } from '../../gateway/gateway'
import { ownVoice } from './ownVoice'

interface Subject {
  /** Matches the words in a title by which the subject is known. */
  about: RegExp
  context: string
  approach: string[]
  criteria: string[]
}

/**
 * The order matters, since the first match wins: "Log every payment" has words of the first and
 * the third subject and gets the one about money. The patterns are anchored at the start of a word
 * only, so "pay" also matches "payment", while "load" does not match "download".
 */
const SUBJECTS: Subject[] = [
  {
    about: /\b(pay|paid|price|card|refund|voucher|charge|invoice|currency|discount)/i,
    context:
      'Money is where people lose their patience first. "How money flows" says what happens between the hold on the places and the capture of the amount.',
    approach: [
      'Ask the price service, never a price that was stored',
      'Send every payment with a key of its own, so that a repeated request charges nobody twice',
      'Write a line in the log for each step that moves money, without card numbers',
    ],
    criteria: [
      'The amount shown is the amount charged, to the last øre',
      'Reloading the page at any moment charges nothing twice',
      'Support can see in the back office what happened, and when',
    ],
  },
  {
    about: /\b(scan|handheld|crew|pier|load|truck|offline|battery)/i,
    context:
      'The crew works outside, in gloves, often without a connection. What needs a second look on the pier holds up a ferry.',
    approach: [
      'Keep what is needed on the handheld, and send changes when there is a connection again',
      'One thing on the screen at a time, legible in the sun',
      'Try it for a day with the crew in Sund before it goes to everyone',
    ],
    criteria: [
      'Works for an hour without a connection, and loses nothing',
      'Every button can be pressed in winter gloves',
      'A full ferry is not loaded more slowly than before',
    ],
  },
  {
    about: /\b(slow|time-?out|log|test|database|server|release|deploy|monitor|backup|memory)/i,
    context:
      'Nobody sees this until it fails, and then everybody does. The last quiet weeks before the summer timetable are the time for it.',
    approach: [
      'Measure first, for a whole day, and write the numbers into this ticket',
      'Change one thing at a time behind a switch, with one customer first',
      'Add an alert for the value that would have told us earlier',
    ],
    criteria: [
      'The numbers are better than before, and stay so for a week',
      'Going back takes five minutes and has been tried',
      '"On call" says what to do when the alert comes',
    ],
  },
]

/**
 * Used when nothing in SUBJECTS matches. Its own pattern is never tested, and is there because
 * Subject asks for one.
 */
const ANYTHING: Subject = {
  about: /(?:)/,
  context:
    'People have asked for this more than once, in support and on the pier. Most of them book on a phone.',
  approach: [
    'Start with the smallest version that helps somebody, and show it to two customers',
    'Use the texts of "Tone of voice", in all four languages',
    'Keep the present way open until the new one has proved itself',
  ],
  criteria: [
    'Works on a small phone, with the keyboard alone and with a screen reader',
    'Nobody has to call us to finish what they began',
    'We can see a week later how many people used it',
  ],
}

/** Fits the ticket's title into what the made-up company would write. */
export function draftDescription({ messages: [system, task] }: ChatBody): string | undefined {
  // A missing system message becomes the string "undefined" here, fails the check and leaves the
  // request to the next script.
  if (!String(system?.content).startsWith('You draft and revise concise Jira ticket')) return undefined
  const asked = String(task?.content)
  const [, title = ''] = /^Ticket title: (.*)$/m.exec(asked) ?? []
  // Feedback may run over several lines: the lazy group stops at the first blank line that is
  // followed by "Revise the current".
  const [, feedback] = /User steering feedback:\n([\s\S]*?)\n\nRevise the current/.exec(asked) ?? []
  const neighbour = findNeighbour(title, asked)
  const text = describeWork(title, {
    context: neighbour && `${neighbour} touches the same place.`,
    step: feedback && `As you asked: ${feedback.trim()}`,
  })
  return `${text}\n\n${ownVoice}`
}

export const criteriaFor = (title: string) => subjectOf(title).criteria

function subjectOf(title: string): Subject {
  return SUBJECTS.find(({ about }) => about.test(title)) ?? ANYTHING
}

interface More {
  /** A further text from which the subject may be known. */
  about?: string
  context?: string
  step?: string
}

export function describeWork(title: string, more: More = {}): string {
  const { context, approach, criteria } = subjectOf(`${title} ${more.about ?? ''}`)
  // Copies the list before adding to it, because approach is the array inside SUBJECTS or
  // ANYTHING, and a push would stay in it for later requests. After three steps of the subject's
  // own, the added one becomes number 4.
  const steps = more.step ? [...approach, more.step] : approach
  return [
    '## Context',
    `**${title}.** ${context}${more.context ? ` ${more.context}` : ''}`,
    '',
    '## Proposed approach',
    ...steps.map((step, place) => `${place + 1}. ${step}`),
    '',
    '## Acceptance criteria',
    ...criteria.map(criterion => `- ${criterion}`),
  ].join('\n')
}

/** The key of a recent ticket that shares a word with the title. */
function findNeighbour(title: string, asked: string): string | undefined {
  // Takes words of five letters or more, so short ones such as "the" link nothing. A title without
  // any gives an empty list and no neighbour.
  const words = title.toLowerCase().match(/\p{L}{5,}/gu) ?? []
  const tickets = [...asked.matchAll(/^- ([A-Z]+-\d+) \[.*?\] (.*)$/gm)]
  // Looks for a word anywhere inside a known title, so "refund" also finds "Refunds". The first
  // ticket in the request's order wins.
  return tickets.find(([, , known = '']) => words.some(word => known.toLowerCase().includes(word)))?.[1]
}
