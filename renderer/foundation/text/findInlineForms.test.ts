/*
 * Checks that the search agrees with a plain regular expression on short texts, and that long runs
 * of unfinished brackets are got through.
 */
import { expect, test } from 'vitest'
import { findInlineForms } from './findInlineForms'

const PLAINLY = /\*\*[^*]+\*\*|\*[^*]+\*|`[^`]+`|\[[^\]]+\]\([^)]+\)/g

test('finds what a search bracket by bracket finds, in every text of a few characters', () => {
  let texts = ['']
  for (let length = 1; length <= 7; length++) {
    texts = texts.flatMap(text => [...'[](*a'].map(next => text + next))
    for (const start of texts) {
      // The tail brings a closing bracket, a lone backtick and a whole link, so that forms left
      // open in `start` have something to meet.
      const text = `${start})\`[b](c)`
      const found = Array.from(findInlineForms(text), match => match[0])
      if (found.join('\n') !== (text.match(PLAINLY) ?? []).join('\n')) expect.fail(text)
    }
  }
})

test.each(['[', '[a](', '[*a*'])('a long text of "%s" is searched in one go', unit => {
  const forms = Array.from(findInlineForms(`${unit.repeat(300_000)}]`))
  expect(forms).toHaveLength(unit === '[*a*' ? 300_000 : 0)
})
