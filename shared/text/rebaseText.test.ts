/*
 * Checks how a text that was typed from an older state is brought onto the newest one, block by
 * block. The tables cover changes that fit together, conflicts, and typed text that the newest
 * state already holds; the single tests cover spelling, precedence and empty lines.
 */
import { expect, test } from 'vitest'
import { rebaseText } from './rebaseText'

/** Each block is one word; a "|" stands for the empty line between two. */
const join = (blocks: string) => blocks.replaceAll('|', '\n\n')

// Where both sides add at the same place, the newest text comes first. Where both change "a", "a?"
// and "a!" are both kept and the conflict is reported; a block removed here but changed there
// stays.
test.each([
  { began: 'a|b|c', typed: 'a!|b|c', newest: 'a|b|c?', text: 'a!|b|c?' },
  { began: 'a|b', typed: 'a!|b', newest: 'a|b?', text: 'a!|b?' },
  { began: 'a|b', typed: 'a|b|new', newest: 'first|a?|b', text: 'first|a?|b|new' },
  { began: 'a|b|c', typed: 'a|c', newest: 'a|b|c|d', text: 'a|c|d' },
  { began: 'a', typed: 'a|mine', newest: 'a|theirs', text: 'a|theirs|mine' },
  { began: 'a|b', typed: 'a!|b!', newest: 'a!|b', text: 'a!|b!' },
  { began: '', typed: 'mine', newest: 'theirs', text: 'theirs|mine' },
  { began: 'a|b', typed: 'a!|b', newest: 'a?|b?', text: 'a?|a!|b?', isConflicting: true },
  { began: 'a|b', typed: 'b', newest: 'a?|b', text: 'a?|b', isConflicting: true },
  { began: 'a|b', typed: 'a|b!|c', newest: 'a', text: 'a|b!|c', isConflicting: true },
])(
  '$typed, begun from $began, is $text where it reads $newest now',
  ({ isConflicting = false, ...texts }) => {
    const rebased = rebaseText(join(texts.began), join(texts.typed), join(texts.newest))
    expect(rebased).toEqual({ text: join(texts.text), isConflicting })
  },
)

test('what was typed and comes back from Jira in another form is there once', () => {
  const typed = 'old\n\n## Steps\n* a\n*   b\n\n|x|\n|-|'
  const back = 'old\n\n## Steps\n\n- a\n- b\n\n| x |\n| --- |'
  expect(rebaseText('old', typed, back)).toEqual({ text: back, isConflicting: false })
  // Now unchanged blocks follow, and "c?" must arrive from the newest text as well.
  const rebased = rebaseText('old\n\nb\n\nc', `${typed}\n\nb\n\nc`, `${back}\n\nb\n\nc?`)
  expect(rebased.text).toBe(`${back}\n\nb\n\nc?`)
})

test.each([
  { began: 'a', typed: 'a|mine', newest: 'a|theirs|mine' },
  { began: 'a|b', typed: 'a!|b!', newest: 'new|a!|b!|c' },
  { began: 'a|b|c', typed: 'a|b!|c', newest: 'a|new|b!|c?' },
])('$typed is in $newest already, though others have written since', ({ began, typed, newest }) => {
  // With nothing left to bring over, `typedWins` must make no difference.
  for (const typedWins of [false, true])
    expect(rebaseText(join(began), join(typed), join(newest), { typedWins }).text).toBe(join(newest))
})

test('a proposal stands where both changed the same block', () => {
  // Only "a" was changed on both sides, so "a!" replaces "a?", while "b?" is still taken over.
  const { text, isConflicting } = rebaseText(join('a|b|c'), join('a!|b|c'), join('a?|b?|c'), {
    typedWins: true,
  })
  expect([text, isConflicting]).toEqual([join('a!|b?|c'), false])
})

test('what nobody changed elsewhere stays as typed, and empty lines in code stay in it', () => {
  expect(rebaseText('a', 'a\n\n\n\nb \n', 'a').text).toBe('a\n\n\n\nb \n')
  // The two empty lines within the fence must not cut the code apart, or its change from "c" to
  // "d" would meet half a block.
  expect(
    rebaseText('a\n\n```\nb\n\n\nc\n```', 'a!\n\n```\nb\n\n\nc\n```', 'a\n\n```\nb\n\n\nd\n```').text,
  ).toBe('a!\n\n```\nb\n\n\nd\n```')
})
