/*
 * Exercises the encryption with key stores that live in memory, so the system's own is never
 * asked. Handing one store to two protections plays a restart: the key stays, while what the first
 * protection remembered is gone.
 */
import { expect, test, vi } from 'vitest'
import { createTextProtection } from './textProtection'

function memoryKeyStore(password: string | null = null) {
  return {
    getPassword: () => password,
    setPassword(given: string) {
      password = given
    },
  }
}

test('a protected text comes back after a restart, and only unaltered and with the same key', () => {
  const store = memoryKeyStore()
  const text = 'Zürich → 東京 🗝️'
  const bytes = createTextProtection(() => store).protectText(text)
  expect(bytes.includes('rich')).toBe(false)

  const restarted = createTextProtection(() => store)
  expect(restarted.unprotectText(bytes)).toBe(text)
  expect(restarted.unprotectText(restarted.protectText(''))).toBe('')
  // A fresh random nonce makes the same text give different bytes each time.
  expect(restarted.protectText(text)).not.toEqual(restarted.protectText(text))

  const altered = Buffer.from(bytes)
  altered[altered.length - 1]! ^= 1
  expect(() => restarted.unprotectText(altered)).toThrow()
  // Twenty bytes hold the nonce of 12 and only 8 of the tag's 16.
  expect(() => restarted.unprotectText(bytes.subarray(0, 20))).toThrow()
  // Every call opens a new, empty store here, and reading makes no key.
  expect(() => createTextProtection(memoryKeyStore).unprotectText(bytes)).toThrow()
})

test.each([
  {
    name: 'no key store',
    open: () => {
      throw new Error('no bus')
    },
  },
  { name: 'a damaged key', open: () => memoryKeyStore('c2hvcnQ=') },
])('$name: nothing is protected, and the store is asked once', ({ open }) => {
  let asked = 0
  const protection = createTextProtection(() => {
    asked += 1
    return open()
  })
  expect(protection.canProtectText()).toBe(false)
  expect(() => protection.protectText('secret')).toThrow('key store')
  // The first failure is remembered, so the second call throws without opening the store.
  expect(asked).toBe(1)
})

test.each([
  { name: 'a key', answer: async () => Buffer.alloc(32, 7).toString('base64'), canProtect: true, asked: 0 },
  { name: 'no key yet', answer: async () => null, canProtect: true, asked: 1 },
  { name: 'a refusal', answer: () => Promise.reject(new Error('dismissed')), canProtect: false, asked: 0 },
])('what was asked beside the start is not asked again: $name', async ({ answer, canProtect, asked }) => {
  const open = vi.fn(() => memoryKeyStore())
  const protection = createTextProtection(open, answer)
  await protection.fetchKey()
  // Only the null answer leaves the matter open, so the store is opened once to make a key.
  expect(protection.canProtectText()).toBe(canProtect)
  expect(open).toHaveBeenCalledTimes(asked)
})
