/*
 * Compares the blocks read from small Markdown texts with expected ones, which the helpers below
 * build in the parser's own shape. The table goes from single lines through lists, tasks, tables
 * and code to quotes and panels, and a last test feeds in a very long list of unclosed fences.
 */
import { expect, test } from 'vitest'
import { parseMarkdownBlocks } from './parseMarkdownBlocks'

const paragraph = (text: string) => ({ type: 'paragraph', text })
/**
 * Each string is a paragraph of its own, since the lines of a list item are never joined as those
 * on a page are.
 */
const item = (...lines: string[]) => lines.map(paragraph)
const bullets = (...items: object[]) => ({ type: 'bullets', items })
/**
 * Just the first item's number is kept: "3. b" and "4. c" give a `start` of 3.
 */
const numbers = (start: number, ...items: object[]) => ({ type: 'numbers', start, items })
/**
 * `text` comes without its "[ ]" or "[x]", which is left only in `isDone`.
 */
const task = (isDone: boolean, text: string, ...blocks: object[]) => ({
  isDone,
  blocks: [paragraph(text), ...blocks],
})
const tasks = (...items: object[]) => ({ type: 'tasks', items })
const quote = (...blocks: object[]) => ({ type: 'quote', blocks })
const panel = (kind: string, ...blocks: object[]) => ({ type: 'quote', panel: kind, blocks })
/**
 * "``` a b" has two words behind its fence, so no language is expected there.
 */
const code = (text: string, language?: string) => ({ type: 'code', text, language })
const heading = (level: number, text: string) => ({ type: 'heading', level, text })
const rule = { type: 'rule' }

// An empty line can decide the result: "- [ ] a" directly followed by "- b" is one bullet list
// that keeps "[ ]" as text, while an empty line between them splits it into tasks and bullets. In
// the table, the escaped "|" stays within its cell, and the row keeps its third cell although the
// header has two.
test.each([
  { content: ' \n\t\n', blocks: [] },
  { content: '# One\r\n###### Six #\r\n', blocks: [heading(1, 'One'), heading(6, 'Six #')] },
  { content: '####### x\n#x', blocks: [paragraph('####### x\n#x')] },
  { content: 'text\n---\n***\n___\n  ----  ', blocks: [paragraph('text'), rule, rule, rule, rule] },
  { content: 'text\n===\n--', blocks: [paragraph('text\n===\n--')] },

  { content: '- a\n\n\n* b\ntext', blocks: [bullets(item('a'), item('b')), paragraph('text')] },
  { content: '- - -\n+ a\n1) b\n-', blocks: [bullets(item('- -')), paragraph('+ a\n1) b\n-')] },
  {
    content: '- a\n\n3. b\n4. c',
    blocks: [bullets(item('a')), numbers(3, item('b'), item('c'))],
  },
  {
    content: '1. a\n  - b\n    - c\n  more\n\n  still\n2. d',
    blocks: [
      numbers(
        1,
        [paragraph('a'), bullets([paragraph('b'), bullets(item('c'))]), ...item('more', 'still')],
        item('d'),
      ),
    ],
  },
  {
    content: '  1. a\n     - b\n     - c\n2. d\n    - e\n        - f\n    - g',
    blocks: [
      numbers(
        1,
        [paragraph('a'), bullets(item('b'), item('c'))],
        [paragraph('d'), bullets([paragraph('e'), bullets(item('f'))], item('g'))],
      ),
    ],
  },
  {
    content: '1. a\n   ```js\n   b\n\n     c\n   ```\n2. ```\n  d\n  ```\n```\ne\n```\n3. f',
    blocks: [
      numbers(1, [paragraph('a'), code('b\n\n  c', 'js')], [code('d')]),
      code('e'),
      numbers(3, item('f')),
    ],
  },
  {
    content: '- a\n  ```\nb\n  ```\n- c',
    blocks: [bullets([paragraph('a'), code('b')], item('c'))],
  },
  {
    content: '- [ ] a\n  - [x] b\n  c\n- [x] d',
    blocks: [tasks(task(false, 'a', tasks(task(true, 'b')), paragraph('c')), task(true, 'd'))],
  },
  { content: '- [ ] a\n- b', blocks: [bullets(item('[ ] a'), item('b'))] },
  { content: '- [ ] a\n\n- b', blocks: [tasks(task(false, 'a')), bullets(item('b'))] },

  {
    content: '| a | b |\n|---|:-:|\n| 1 | `x\\|y` | 3 |\ntext',
    blocks: [{ type: 'table', header: ['a', 'b'], rows: [['1', '`x|y`', '3']] }, paragraph('text')],
  },
  { content: '| a |\n| b |', blocks: [paragraph('| a |'), paragraph('| b |')] },
  { content: 'a | b\n---|---', blocks: [paragraph('a | b\n---|---')] },

  { content: '```ts\n  # x\n\n```js\n```  \ny', blocks: [code('  # x\n\n```js', 'ts'), paragraph('y')] },
  { content: '````\n```\n````', blocks: [code('```')] },
  { content: 'so:\n``` a b\nstill coming', blocks: [paragraph('so:'), code('still coming')] },

  { content: '> a\n>b\n>\n> - c\nd', blocks: [quote(paragraph('a\nb'), bullets(item('c'))), paragraph('d')] },
  {
    content: '> **warning:** a\n> # b\n\n> **Note:** c',
    blocks: [panel('warning', paragraph('a'), heading(1, 'b')), quote(paragraph('**Note:** c'))],
  },
  {
    name: 'What Jira takes at no such place stays text',
    content: '> # a\n> ---\n> > b\n\n- c\n  | d |\n  | - |\n  # e',
    blocks: [quote(paragraph('# a\n---\n> b')), bullets(item('c', '| d |', '| - |', '# e'))],
  },
])('$content', ({ content, blocks }) => {
  // `toEqual` passes over undefined properties, so `quote` can leave out `panel`, and `code` may
  // carry an undefined `language`.
  expect(parseMarkdownBlocks(content)).toEqual(blocks)
})

test('thousands of fences that nothing closes are no trouble', () => {
  // The items aren't compared, but the array must hold exactly one block: all 50,000 lines have to
  // end up in the same list.
  expect(parseMarkdownBlocks('- ```x\n'.repeat(50_000))).toMatchObject([{ type: 'bullets' }])
})
