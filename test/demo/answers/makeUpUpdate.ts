/*
 * Answers a request with audio in which hearTones hears nothing, by handing out the next of a few
 * fixed updates. Requests without audio, or with something heard in it, get undefined and are left
 * to the other scripts.
 */
import type { ChatBody } from '../../gateway/gateway'
import { hearTones, readWav } from '../../speech/tones'

const UPDATES = [
  'Yesterday I finished the review that was waiting, and found two small things in it. Today I merge it and take the next ticket from the top. Nothing blocks me.',
  'I spent most of yesterday on a test that failed once in ten runs. It was the clock. Today I clean that up, and then I need somebody for a second look before it goes out.',
  'The new texts are in, and support has read them. I am waiting for the numbers of last week, so that part stands still until somebody sends them. Meanwhile I write the page for the release.',
  'I paired on the booking change yesterday, which went faster than we thought. Today I try it with real sailings. If the test data is still from spring, I may need help with that.',
  'Half of yesterday went into a call with the harbour office. They agree with our plan. Today I split the ticket in two, because the second half can wait for the next sprint.',
  'One thing for everybody: the release on Thursday collides with the maintenance window. I would rather go out a day early. Can we decide that today?',
]

/**
 * Counts the updates handed out since the module was loaded, for all callers together. It grows
 * only when one is given, and the remainder wraps it: with six texts, the seventh update (told =
 * 6) is the first text again.
 */
let told = 0

/** Makes up an update when the stand-in hears no word, even in silence, so that one person can hold a standup alone. */
export function makeUpUpdate({ messages }: ChatBody): string | undefined {
  // Content can be plain text or a list of parts, and only a list can hold audio.
  const parts = messages.flatMap(({ content }) => (Array.isArray(content) ? content : []))
  const audio = parts.find(part => part.input_audio)?.input_audio
  if (!audio || hearTones(readWav(Buffer.from(audio.data, 'base64'))).heard.length) return undefined
  const update = UPDATES[told % UPDATES.length]
  told += 1
  return `${update} (Made up by the demo.)`
}
