/*
 * Checks 1200 items, which takes three steps of at most 500, then breaks item 700, in the second
 * step, whose error must give its place in the whole list.
 */
import { expect, test, vi } from 'vitest'
import { z } from 'zod'
import { checkReply } from './checkReply'

test('a long list is checked to its end, and a fault in it told with its place', async () => {
  vi.stubGlobal('scheduler', { postTask: async (task: () => void) => task() })
  const schema = z.object({ id: z.number() }).array()
  const list = Array.from({ length: 1200 }, (_, id) => ({ id }))
  expect(await checkReply(schema, list)).toEqual(list)
  await expect(checkReply(schema, list.with(700, { id: Number.NaN }))).rejects.toThrow(/^700\.id: /)
})
