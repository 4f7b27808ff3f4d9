/*
 * Builds small documents from nested helper calls and compares the whole markdown that
 * `adfToMarkdown` gives, so blank lines, indents and escapes count as much as the words. A second
 * table hands it values that are no proper document and expects an empty text. The last test nests
 * lists deeper than the call stack reaches, where only the node concerned may fall back to its
 * bare text.
 */
import { expect, test } from 'vitest'
import { adfToMarkdown } from './adfToMarkdown'

/**
 * Without `attrs` the key stays with the value undefined, which is read as a node without
 * attributes. Without content the list is empty, not missing.
 */
const node = (type: string, attrs?: object, ...content: object[]) => ({ type, attrs, content })
const text = (value: string, ...marks: object[]) => ({ type: 'text', text: value, marks })
const paragraph = (...content: (string | object)[]) =>
  node('paragraph', {}, ...content.map(child => (typeof child === 'string' ? text(child) : child)))
const item = (...content: object[]) => node('listItem', undefined, ...content)
const strong = { type: 'strong' }
const link = { type: 'link', attrs: { href: 'https://a.example' } }

// Some rows turn on small differences. Level 9 is cut to 6, while the text '2' is no number and
// counts as level 1. An empty list item keeps its number: "4. " has its blank because a line
// follows, and "5." has lost it to the trim at the end of the document. The timestamp
// 1582156800000 is midnight in UTC.
test.each<[string, object[], string]>([
  [
    'headings of any level',
    [
      node('heading', { level: 2 }, text('a')),
      node('heading', { level: 9 }, text('b')),
      node('heading', { level: '2' }, text('c')),
    ],
    '## a\n\n###### b\n\n# c',
  ],
  [
    'paragraphs, without empty ones',
    [paragraph('One', { type: 'hardBreak' }, 'two'), paragraph(), paragraph('three')],
    'One\ntwo\n\nthree',
  ],
  [
    'marks, the first innermost',
    [
      paragraph(text('a', strong, link), ' ', text('b', link, strong), ' ', text('c', { type: 'underline' })),
      paragraph(text('d', { type: 'em' }), text('e', { type: 'code' }), text('f', { type: 'strike' })),
    ],
    '[**a**](https://a.example) **[b](https://a.example)** c\n\n*d*`e`~~f~~',
  ],
  [
    'mentions, emoji, cards, states and dates',
    [
      paragraph(
        node('mention', { id: '5b10', text: '@Mia Krystof' }),
        node('mention', { id: '5b11' }),
        node('emoji', { shortName: ':grinning:', text: '😀' }),
        node('inlineCard', { url: 'https://a.example' }),
        node('status', { text: 'In Progress', color: 'yellow' }),
        node('status', { text: '' }),
        node('date', { timestamp: '1582156800000' }),
        node('date', { timestamp: 'soon' }),
      ),
      node('blockCard', { url: 'https://b.example' }),
    ],
    '@Mia Krystof@unknown:grinning:<https://a.example>[In Progress]2020-02-20\n\n<https://b.example>',
  ],
  [
    'lists with nested lists and further paragraphs',
    [
      node(
        'orderedList',
        { order: 3 },
        item(paragraph('a'), node('bulletList', {}, item(paragraph('b'), paragraph('c'))), paragraph('d')),
        item(paragraph(), node('bulletList', {}, item(paragraph('e')))),
        item(),
      ),
    ],
    '3. a\n  - b\n    c\n  d\n4. \n  - e\n5.',
  ],
  [
    'code as it is',
    [
      node('codeBlock', { language: 'js' }, text('a *b*\n\n\n'), text('c', strong)),
      node('codeBlock', {}, text('d')),
    ],
    '```js\na *b*\n\n\nc\n```\n\n```\nd\n```',
  ],
  [
    'quotes, panels and expands',
    [
      node('blockquote', {}, paragraph('a'), paragraph('b')),
      node('panel', { panelType: 'warning' }, paragraph('c'), paragraph('d')),
      node('expand', { title: 'More' }, paragraph('e')),
      node('expand', {}, paragraph('f')),
      node('rule'),
    ],
    '> a\n> \n> b\n\n> **warning:** c\n> \n> d\n\n**More**\n\ne\n\n**Details**\n\nf\n\n---',
  ],
  [
    'tasks and decisions',
    [
      node(
        'taskList',
        { localId: 'x' },
        node('taskItem', { state: 'DONE' }, text('a')),
        node('taskItem', { state: 'TODO' }, text('b')),
      ),
      node('decisionList', {}, node('decisionItem', { state: 'DECIDED' }, text('c')), node('decisionItem')),
    ],
    '- [x] a\n- [ ] b\n\n- (decision) c',
  ],
  [
    'tables with short rows',
    [
      node(
        'table',
        { layout: 'default' },
        node(
          'tableRow',
          {},
          node('tableHeader', {}, paragraph('a')),
          node('tableHeader', {}, paragraph('b')),
        ),
        node('tableRow', {}, node('tableCell', {}, paragraph('c|d'), paragraph('e'))),
      ),
    ],
    '| a | b |\n| --- | --- |\n| c\\|d e |  |',
  ],
  [
    'attachments',
    [
      node('mediaSingle', {}, node('media', { id: '1', type: 'file', alt: 'Chart.png' })),
      node('mediaGroup', {}, node('media', { id: '2', type: 'file' })),
    ],
    '[attachment: Chart.png]\n\n[attachment]',
  ],
  [
    'what it does not know by its content',
    [node('layoutSection', {}, node('layoutColumn', {}, paragraph('a')))],
    'a',
  ],
])('writes %s', (_, content, markdown) => {
  expect(adfToMarkdown({ version: 1, type: 'doc', content })).toBe(markdown)
})

// All but the last give no child nodes at all. In the last, null and 'text' are dropped from the
// content, but the paragraph is rendered, so a text of 7 and marks that are no list have to be
// passed over further down.
test.each([
  null,
  undefined,
  'text',
  7,
  [],
  {},
  { content: 'text' },
  { content: [null, 'text', { type: 'paragraph', content: [{ type: 'text', text: 7, marks: 'strong' }] }] },
])('%j gives no text and no error', value => {
  expect(adfToMarkdown(value)).toBe('')
})

test('a document nested without end still gives its text', () => {
  let deep: object = paragraph('deep')
  // Each round adds a list and an item, about 100,000 levels in the end. Building from the inside
  // out needs no recursion in the test itself.
  for (let level = 0; level < 50_000; level += 1) deep = node('bulletList', {}, item(deep))
  // No bullet stands before "deep", since that list was read by `collectRawText`. "after" comes
  // out as usual because each node at the top is rendered by itself.
  expect(adfToMarkdown({ content: [deep, paragraph('after')] })).toBe('deep\n\nafter')
})
