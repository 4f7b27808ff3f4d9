/*
 * Pins down how finishMarkdown completes text cut off at any point: each row gives the text so far
 * and what is shown for it.
 */
import { expect, test } from 'vitest'
import { finishMarkdown } from './finishMarkdown'

// In "**PAY-1*" the last star counts as half a mark: it is dropped, then "**" closes the bold.
test.each([
  ['It is **PAY-1', 'It is **PAY-1**'],
  ['It is **', 'It is '],
  ['It is **PAY-1*', 'It is **PAY-1**'],
  ['It is **PAY-1**', 'It is **PAY-1**'],
  ['*Only a', '*Only a*'],
  ['*Only a demo*', '*Only a demo*'],
  ['* 2 * 3', '* 2 * 3'],
  ['Run `npm st', 'Run `npm st`'],
  ['It says:\n-', 'It says:'],
  ['See [the page](https://x.ex', 'See the page'],
  ['Look:\n| Key | Sta', 'Look:'],
  ['Look:\n| Key |\n| --', 'Look:'],
  ['Look:\n| Key |\n| --- |\n| PAY', 'Look:\n| Key |\n| --- |'],
  ['```\na **b | `c', '```\na **b | `c'],
  ['```\na\n```\n**b', '```\na\n```\n**b**'],
])('%j is shown as %j', (written, shown) => {
  expect(finishMarkdown(written)).toBe(shown)
})
