import { act, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test } from 'vitest'
import { useNewestReply } from './useNewestReply'

const asked = new Map<string, { resolve: (reply: string) => void; reject: (error: Error) => void }>()
const ask = (question: string) =>
  new Promise<string>((resolve, reject) => {
    asked.set(question, { resolve, reject })
  })

let setQuestion: (question?: string) => void
function Answer() {
  const [question, change] = useState<string>()
  setQuestion = change
  return useNewestReply(question, ask) ?? 'nothing'
}

const place = document.createElement('div')
const root = createRoot(place)
afterEach(() => act(async () => root.unmount()))

test('shows only the answer to the present question', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const change = (question?: string) => act(async () => setQuestion(question))
  const settle = (run: () => void) => act(async () => run())

  await act(async () => root.render(<Answer />))
  await change('first')
  await change('second')
  await settle(() => asked.get('second')?.resolve('second answer'))
  await settle(() => asked.get('first')?.resolve('first answer'))
  expect(place.textContent).toBe('second answer')

  await change('third')
  expect(place.textContent).toBe('nothing')
  await settle(() => asked.get('third')?.reject(new Error('no')))
  expect(place.textContent).toBe('nothing')

  await change(undefined)
  expect(place.textContent).toBe('nothing')
})
