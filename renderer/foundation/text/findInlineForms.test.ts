import { expect, test } from 'vitest'
import { findInlineForms } from './findInlineForms'

const PLAINLY = /\*\*[^*]+\*\*|\*[^*]+\*|`[^`]+`|\[[^\]]+\]\([^)]+\)/g

test('finds what a search bracket by bracket finds, in every text of a few characters', () => {
  let texts = ['']
  for (let length = 1; length <= 7; length++) {
    texts = texts.flatMap(text => [...'[](*a'].map(next => text + next))
    for (const start of texts) {
      const text = `${start})\`[b](c)`
      const found = Array.from(findInlineForms(text), match => match[0])
      if (found.join('\n') !== (text.match(PLAINLY) ?? []).join('\n')) expect.fail(text)
    }
  }
})

test.each(['[', '[a](', '[a', '[*a*'])('a long text of "%s" takes no time', unit => {
  const text = `${unit.repeat(100_000)}]`
  const start = performance.now()
  Array.from(findInlineForms(text))
  expect(performance.now() - start).toBeLessThan(1000)
})
