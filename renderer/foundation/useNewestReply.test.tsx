/*
 * Runs the hook twice on one question, with and without keepLast, and shows both results side by
 * side. Answers are held back and released by hand, so they can arrive out of order.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { draw, host } from './testing/draw'
import { heldAnswer } from './testing/heldAnswer'
import { useNewestReply } from './useNewestReply'

const asked = new Map<string, ReturnType<typeof heldAnswer<string>>>()
/**
 * Both hooks, and a question asked again later, get the same promise, so "second" is answered at
 * once the next time.
 */
const ask = (question: string) => {
  const held = asked.get(question) ?? heldAnswer<string>()
  asked.set(question, held)
  return held.answer
}

let setQuestion: (question?: string) => void
function Answers() {
  const [question, change] = useState<string>()
  setQuestion = change
  const present = useNewestReply(question, ask)
  const last = useNewestReply(question, ask, { keepLast: true })
  return `${present} ${last}`
}

test('shows the answer to the present question, or the last one until it is there', async () => {
  const shown = () => expect.poll(() => host.textContent)
  draw(<Answers />)
  setQuestion('first')
  await expect.poll(() => asked.has('first')).toBe(true)
  setQuestion('second')
  await expect.poll(() => asked.has('second')).toBe(true)
  asked.get('second')!.give('two')
  await shown().toBe('two two')
  // This answer comes too late. Were it taken, the next step would show "one" as the last answer.
  asked.get('first')!.give('one')

  setQuestion('third')
  await shown().toBe('undefined two')
  asked.get('third')!.fail(new Error('no'))
  setQuestion('second')
  await shown().toBe('two two')
  setQuestion(undefined)
  await shown().toBe('undefined undefined')
  // Having no question cleared the kept answer too, so when "third" fails again there is nothing
  // to fall back on.
  setQuestion('third')
  await expect.poll(() => host.textContent).toBe('undefined undefined')
})
