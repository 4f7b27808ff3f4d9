import { expect, test } from 'vitest'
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
  expect(restarted.protectText(text)).not.toEqual(restarted.protectText(text))

  const altered = Buffer.from(bytes)
  altered[altered.length - 1]! ^= 1
  expect(() => restarted.unprotectText(altered)).toThrow()
  expect(() => restarted.unprotectText(bytes.subarray(0, 20))).toThrow()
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
  expect(asked).toBe(1)
})
