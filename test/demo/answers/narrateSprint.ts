/*
 * Turns the facts in the latest user message into a Markdown report by pattern matching alone. The
 * opening sentence decides whether it answers at all; after that, listed cuts the bullet lines out
 * from under each heading, and a fixed table of sections puts them in order.
 */
import type { ChatBody } from '../../gateway/gateway'
import { say } from './talk'

const MOST_LINES = 12

/** The report on a sprint, from the facts that its request brings along. */
export function narrateSprint({ messages }: ChatBody): string | undefined {
  const facts = String(messages.findLast(({ role }) => role === 'user')?.content)
  const [, sprint, goal] =
    /^Write the sprint narrative for the sprint "(.+?)"(?: \(goal: (.+)\))?\.$/m.exec(facts) ?? []
  if (!sprint) return undefined
  // Takes the bullets directly below the line that starts with the heading, up to the first line
  // that is no bullet. A missing heading gives an empty list, and so does a lone "- (none)", which
  // is filtered out.
  const listed = (heading: string) => {
    const [, list = ''] = facts.split(`\n${heading}`)[1]?.match(/^.*\n((?:- .*\n?)*)/) ?? []
    return list.split('\n').filter(line => line && !/^- \(n/.test(line))
  }
  const [, done, total, added, left = ''] =
    /^Totals: (\d+)\/(\d+) tickets completed; (\d+) added after sprint start; (\d+) carrying over/m.exec(
      facts,
    ) ?? []
  // The count is still text and serves as a key: "0" gives "none is", "1" gives "one is", and "4"
  // falls through to "4 are".
  const open = { 0: 'none is', 1: 'one is' }[left] ?? `${left} are`
  const atRisk = listed('At risk')
  const sections: [heading: string, lines: string[], none: string][] = [
    ['Shipped', listed('Shipped:'), 'Nothing is finished yet.'],
    [
      'Slipped & scope creep',
      [...listed('Added after sprint start'), ...listed('Carrying over')],
      'Nothing slipped, and nothing was added.',
    ],
    ['At risk', atRisk, 'Everything has moved lately.'],
    ['Load', listed('Load per person'), 'Nobody has a ticket in this sprint.'],
  ]
  return say(
    '## Summary',
    `**${sprint}** has finished ${done} of ${total} tickets${goal ? ` on the way to its goal: ${goal}` : ''}. ${added === '0' ? 'None' : added} came in after the start, and ${open} still open. ${atRisk.length ? `**${atRisk.length === 1 ? 'One ticket has' : `${atRisk.length} tickets have`} not moved for days**, which decides how it ends.` : 'Nothing lies still.'}`,
    ...listed('Versus previous sprint'),
    ...sections.flatMap(([heading, lines, none]) => [
      '',
      `## ${heading}`,
      ...(lines.length ? lines.slice(0, MOST_LINES) : [none]),
      ...(lines.length > MOST_LINES ? [`- and ${lines.length - MOST_LINES} more`] : []),
    ]),
  )
}
