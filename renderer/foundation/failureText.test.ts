/*
 * Checks that the wrapping and the first error name are dropped, and that the fallback stands in
 * when nothing is left.
 */
import { expect, test } from 'vitest'
import { failureText } from './failureText'

const wrapped = (message: string) => new Error(`Error invoking remote method 'jira:sync': ${message}`)

// Only the leading name goes, so the `Error:` after `HTTP 502:` stays, while a bare `Error` leaves
// nothing.
test.each([
  { error: wrapped('Error: Jira rejected those credentials.'), text: 'Jira rejected those credentials.' },
  { error: wrapped('TypeError: fetch failed'), text: 'fetch failed' },
  { error: wrapped('Error: HTTP 502: Error: gateway'), text: 'HTTP 502: Error: gateway' },
  { error: wrapped('Error'), text: 'Unable to sync Jira.' },
  { error: new Error(''), text: 'Unable to sync Jira.' },
  { error: undefined, text: 'Unable to sync Jira.' },
])('shows "$text"', ({ error, text }) => {
  expect(failureText(error, 'Unable to sync Jira.')).toBe(text)
})
