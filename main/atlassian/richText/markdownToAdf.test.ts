/*
 * Checks the conversion between markdown and Jira's documents. Small builders make the expected
 * nodes. The first table runs each case both ways, the second only from markdown to a document,
 * for input that does not come back as it was. Written documents of both tables also go through
 * `checkDocument`. The last test covers names that occur more than once.
 */
import { expect, test } from 'vitest'
import { checkDocument } from '../../../test/atlassian/documents/checkDocument'
import type { AdfNode } from './adf'
import { adfToMarkdown } from './adfToMarkdown'
import { markdownToAdf } from './markdownToAdf'
import { NamedNodes } from './NamedNodes'

/**
 * The content is always an array, so `paragraph()` stands for an empty paragraph and not for one
 * without content.
 */
const node = (type: string, attrs: object | undefined, ...content: object[]) => ({
  type,
  ...(attrs && { attrs }),
  content,
})
const leaf = (type: string, attrs: object) => ({ type, attrs })
/**
 * Marks are listed from the innermost to the outermost, and the comparison depends on that order.
 * A plain name becomes a mark with only a type, while a link is passed as an object because it has
 * attributes.
 */
const text = (value: string, ...marks: (string | object)[]) => ({
  type: 'text',
  text: value,
  ...(marks.length > 0 && { marks: marks.map(mark => (typeof mark === 'string' ? { type: mark } : mark)) }),
})
const link = (href: string) => ({ type: 'link', attrs: { href } })
/**
 * Strings next to one another stay separate text nodes, so a case also fixes where the converter
 * splits a text.
 */
const paragraph = (...content: (string | object)[]) =>
  node('paragraph', undefined, ...content.map(child => (typeof child === 'string' ? text(child) : child)))
const item = (...content: object[]) => node('listItem', undefined, ...content)
const bullets = (...content: object[]) => node('bulletList', undefined, ...content)
/**
 * The converter makes a random id on each run, so the cases accept any string in its place.
 */
const localId = expect.any(String)
const task = (state: string, ...content: object[]) => node('taskItem', { localId, state }, ...content)
/**
 * A nested list is passed beside the tasks, not inside one, since a task itself holds only inline
 * content.
 */
const tasks = (...content: object[]) => node('taskList', { localId }, ...content)
const cell = (type: string, ...content: object[]) => node(type, undefined, ...content)
const lineBreak = { type: 'hardBreak' }
/**
 * The id can't be read from markdown, which has only the alt text. It comes back only if the node
 * is found by its name.
 */
const picture = (alt: string) =>
  node('mediaSingle', { layout: 'center' }, leaf('media', { type: 'file', id: '1', collection: '', alt }))

/** Markdown and document for both ways: what one side writes, the other reads back, and Jira takes it. */
test.each<[string, string, object[]]>([
  ['lines and paragraphs', 'a\n b\n\nc', [paragraph('a', lineBreak, ' b'), paragraph('c')]],
  [
    'marks, the innermost first',
    '**a *b*** ~~c~~ `d` [**e** f](https://g.example) [`h`](mailto:i@j.example)',
    [
      paragraph(
        text('a ', 'strong'),
        text('b', 'em', 'strong'),
        ' ',
        text('c', 'strike'),
        ' ',
        text('d', 'code'),
        ' ',
        text('e', 'strong', link('https://g.example')),
        text(' f', link('https://g.example')),
        ' ',
        text('h', 'code', link('mailto:i@j.example')),
      ),
    ],
  ],
  [
    'headings, rules and code',
    '## **a**\n\n---\n\n```js\nb\n\n```\n\n````\n```\n````',
    [
      node('heading', { level: 2 }, text('a', 'strong')),
      { type: 'rule' },
      node('codeBlock', { language: 'js' }, text('b\n')),
      node('codeBlock', undefined, text('```')),
    ],
  ],
  [
    'lists with all that stands under their items',
    '3. a\n  - b\n    c\n  - ```js\n    d\n\n      e\n    ```\n4. f\n  - [ ] g',
    [
      node(
        'orderedList',
        { order: 3 },
        item(
          paragraph('a'),
          bullets(
            item(paragraph('b'), paragraph('c')),
            item(node('codeBlock', { language: 'js' }, text('d\n\n  e'))),
          ),
        ),
        item(paragraph('f'), tasks(task('TODO', text('g')))),
      ),
    ],
  ],
  [
    'tasks and decisions',
    '- [x] a **b**\n- [ ] c\n  d\n  - [ ] e\n\n- (decision) f',
    [
      tasks(
        task('DONE', text('a '), text('b', 'strong')),
        task('TODO', text('c'), lineBreak, text('d')),
        tasks(task('TODO', text('e'))),
      ),
      node('decisionList', { localId }, node('decisionItem', { localId, state: 'DECIDED' }, text('f'))),
    ],
  ],
  [
    'quotes and panels',
    '> a\n> \n> - b\n\n> **warning:** c\n> \n> # d',
    [
      node('blockquote', undefined, paragraph('a'), bullets(item(paragraph('b')))),
      node('panel', { panelType: 'warning' }, paragraph('c'), node('heading', { level: 1 }, text('d'))),
    ],
  ],
  [
    'tables',
    '| a | b |\n| --- | --- |\n| c\\|d |  |',
    [
      node(
        'table',
        undefined,
        node('tableRow', undefined, cell('tableHeader', paragraph('a')), cell('tableHeader', paragraph('b'))),
        node('tableRow', undefined, cell('tableCell', paragraph('c|d')), cell('tableCell', paragraph())),
      ),
    ],
  ],
  [
    'what markdown only names',
    '@Mia :smile: [DONE] 2020-02-20 <https://a.example> [attachment: b.pdf]\n\n<https://c.example>\n\n[attachment: d.png]\n\n- [attachment: d.png]\n\n[e](/browse/QM-1)',
    [
      paragraph(
        leaf('mention', { id: '5b10', text: '@Mia' }),
        ' ',
        leaf('emoji', { shortName: ':smile:' }),
        ' ',
        leaf('status', { text: 'DONE', color: 'green' }),
        ' ',
        leaf('date', { timestamp: '1582156800000' }),
        ' ',
        leaf('inlineCard', { url: 'https://a.example' }),
        ' ',
        leaf('mediaInline', { id: '2', collection: '', alt: 'b.pdf' }),
      ),
      leaf('blockCard', { url: 'https://c.example' }),
      picture('d.png'),
      bullets(item(picture('d.png'))),
      paragraph(text('e', link('/browse/QM-1'))),
    ],
  ],
])('%s', (_, markdown, content) => {
  // This one object serves three times: as the input for the markdown, as the source of named
  // nodes and as the expected result.
  const document = { type: 'doc', version: 1, content }
  expect(adfToMarkdown(document)).toBe(markdown)
  const written = markdownToAdf(markdown, new NamedNodes(content as AdfNode[]))
  expect(written).toEqual(document)
  // The written document is checked and not the expected one, which has matchers where the ids
  // belong.
  checkDocument(written, 'description')
})

test.each<[string, string, object[]]>([
  ['no text', ' \n', [paragraph()]],
  ['a new card', '<https://a.example>', [paragraph(leaf('inlineCard', { url: 'https://a.example' }))]],
  ['marks around code', '**`a`**', [paragraph(text('a', 'code'))]],
  ['a link to nowhere', '[a](../b)', [paragraph('[', 'a', '](../b)')]],
  ['control characters', 'a\u0000b\u0008\tc', [paragraph('ab\tc')]],
  ['an empty quote', '>', [node('blockquote', undefined, paragraph())]],
])('%s', (_, markdown, content) => {
  // No earlier nodes are given here, so cards and links must come from the text alone.
  const written = markdownToAdf(markdown)
  // Only the content is compared. Bold around code is lost here, as code takes no mark but a link,
  // and an empty text or quote still gets one empty paragraph.
  expect(written.content).toEqual(content)
  checkDocument(written, 'description')
})

test('of two things with one name, the first comes back first, and a third time it is text', () => {
  const mention = (id: string) => leaf('mention', { id, text: '@Mia' })
  const named = new NamedNodes([paragraph(mention('1'), ' ', mention('2'))])
  const { content } = markdownToAdf('@Miami and @Mia, @Mia, @Mia', named)
  expect(content).toEqual([paragraph('@Miami and ', mention('1'), ', ', mention('2'), ', @Mia')])
})
