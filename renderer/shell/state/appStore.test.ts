/*
 * Checks that subscribers of the store are called once when a field gets another value, and not at
 * all when a change leaves every field as it was.
 */
import { expect, test, vi } from 'vitest'
import { openShell } from '../testing/openShell'
import { nameNoLonger } from './unsavedWork'

test('the page is drawn anew for what is news, not for each letter of a comment', () => {
  const { store } = openShell()
  const draw = vi.fn()
  store.subscribe(draw)
  store.set(nameNoLonger([]))
  store.set({ activeView: store.get().activeView })
  expect(draw).not.toHaveBeenCalled()
  store.set({ activeView: 'board' })
  expect(draw).toHaveBeenCalledOnce()
})
