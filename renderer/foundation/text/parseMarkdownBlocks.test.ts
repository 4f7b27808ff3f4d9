/*
 * Compares the blocks read from short texts with expected ones, which the small helpers build.
 * Many rows fix what the grammar does not recognise, and where one block gives way to the next.
 */
import { expect, test } from 'vitest'
import { parseMarkdownBlocks } from './parseMarkdownBlocks'

const paragraph = (text: string) => ({ type: 'paragraph', text })
const ul = (...items: string[]) => ({ type: 'ul', items })
const ol = (...items: string[]) => ({ type: 'ol', items })
const quote = (text: string) => ({ type: 'blockquote', text })
const code = (text: string) => ({ type: 'code', text })
const heading = (level: number, text: string) => ({ type: 'heading', level, text })
const hr = { type: 'hr' }

// "- - -" is a list item with the text "- -", since a rule needs its marks side by side. "  - b"
// is a paragraph, because a marker counts only at the very start of a line. "```ignored" closes
// the code: whatever follows the three backticks there is dropped. A table row keeps its third
// cell even under a header of two.
test.each([
  { content: ' \n\t\n', blocks: [] },
  { content: '# One\r\n###### Six #\r\n', blocks: [heading(1, 'One'), heading(6, 'Six #')] },
  { content: '####### x\n#x', blocks: [paragraph('####### x\n#x')] },
  { content: 'above\n# \nbelow', blocks: [paragraph('above'), paragraph('# \nbelow')] },
  { content: 'text\n---\n***\n___\n  ----  ', blocks: [paragraph('text'), hr, hr, hr, hr] },
  { content: 'text\n===\n--', blocks: [paragraph('text\n===\n--')] },
  { content: '- - -\n\n* * *', blocks: [ul('- -', '* *')] },
  { content: '- a\n\n\n* b\ntext', blocks: [ul('a', 'b'), paragraph('text')] },
  { content: '- a\n\ntext', blocks: [ul('a'), paragraph('text')] },
  { content: '- a\n\n3. b\n4. c', blocks: [ul('a'), ol('b', 'c')] },
  { content: '- a\n  - b', blocks: [ul('a'), paragraph('  - b')] },
  {
    content: '| a | b |\n|---|:-:|\n| 1 | 2 | 3 |\ntext',
    blocks: [{ type: 'table', header: ['a', 'b'], rows: [['1', '2', '3']] }, paragraph('text')],
  },
  { content: '| a |\n| b |', blocks: [paragraph('| a |'), paragraph('| b |')] },
  { content: 'a | b\n---|---', blocks: [paragraph('a | b\n---|---')] },
  { content: '```ts\n  # x\n\n```ignored\ny', blocks: [code('  # x\n'), paragraph('y')] },
  { content: 'so:\n```\nstill coming', blocks: [paragraph('so:'), code('still coming')] },
  { content: '> a\n>b\n>\n> - c\nd', blocks: [quote('a\nb\n\n- c'), paragraph('d')] },
])('$content', ({ content, blocks }) => {
  expect(parseMarkdownBlocks(content)).toEqual(blocks)
})
