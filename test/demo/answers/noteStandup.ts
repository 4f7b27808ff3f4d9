/*
 * Cuts the transcripts into one block per heading and shortens each to its first two sentences,
 * with a stock line for a block without any.
 */
import type { ChatBody } from '../../gateway/gateway'
import { say } from './talk'

/** A standup's notes: two sentences of what each person said, and the talk afterwards. */
export function noteStandup({ messages }: ChatBody): string | undefined {
  const [system, transcripts] = messages
  if (!String(system?.content).startsWith('You write concise daily standup notes')) return undefined
  // Whatever stands before the first heading belongs to no block, so it is dropped.
  const blocks = String(transcripts?.content).split(/^### /m).slice(1)
  return say(
    ...blocks.flatMap(block => {
      const [name = '', ...lines] = block.trim().split('\n')
      const text = lines.join(' ').replaceAll(/\s*\(.*?\)/g, '')
      const sentences = text.match(/[^.!?]+[.!?]?/g)?.map(sentence => sentence.trim()) ?? []
      const heading = name === 'Parking lot' ? 'Discussion' : name
      return [`## ${heading}`, sentences.slice(0, 2).join(' ') || 'No update captured.', '']
    }),
  )
}
