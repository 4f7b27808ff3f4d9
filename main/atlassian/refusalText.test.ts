/*
 * Turns each body into JSON text, as `refusalText` parses it itself, and compares the whole
 * sentence, so that the order of the reasons and the one closing mark are fixed too.
 */
import { expect, test } from 'vitest'
import { refusalText } from './refusalText'

test.each<[unknown, string]>([
  [{ errorMessages: [], errors: { resolution: 'Resolution is required.' } }, ': Resolution is required.'],
  [{ errorMessages: ['No such issue'], errors: { labels: 'Too long' } }, ': No such issue Too long.'],
  [{ errors: [{ status: 400, code: 'X', title: 'Bad title', detail: null }] }, ': Bad title.'],
  [{ message: 'Ask again!' }, ': Ask again!'],
  [null, '.'],
  ['<html>', '.'],
])('%j reads "…400%s"', (body, end) => {
  expect(refusalText('Jira', 400, JSON.stringify(body))).toBe(`Jira request failed with HTTP 400${end}`)
})
